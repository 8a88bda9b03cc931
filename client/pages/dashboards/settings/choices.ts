/** The entries of a drop-down, from texts by value. */
export const choicesOf = (texts: Record<string, string>) =>
  Object.entries(texts).map(([value, label]) => ({ value, label }));
