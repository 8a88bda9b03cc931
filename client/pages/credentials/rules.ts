const atom = String.raw`[^<>()[\]\\.,;:@"\s]+`;
const localPart = String.raw`${atom}(?:\.${atom})*|".+"`;
const domain = String.raw`\[\d{1,3}(?:\.\d{1,3}){3}\]|(?:[a-zA-Z\d-]+\.)+[a-zA-Z]{2,}`;
const addressForm = new RegExp(`^(?:${localPart})@(?:${domain})$`);

/** The form of an address in the registration and profile forms. The service is stricter. */
export const validateEmail = (typed: string) => addressForm.test(typed);

/** The profile's rule while somebody types. */
export const looksLikeEmail = (typed: string) =>
  /^[\w.!#$%&'*+/=?^{|}~`-]+@[a-z\d-]+(?:\.[a-z\d-]+)*$/i.test(typed);
