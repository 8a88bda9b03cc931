/** The profile's rule while somebody types. */
export const looksLikeEmail = (typed: string) =>
  /^[\w.!#$%&'*+/=?^{|}~`-]+@[a-z\d-]+(?:\.[a-z\d-]+)*$/i.test(typed);
