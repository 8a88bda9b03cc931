/** Silences the identity library's warning about Node 20, on which our tests run it. */
const warn = console.warn;
console.warn = (...words: unknown[]) => {
  if (!String(words[0]).includes("oidc-provider WARNING: Unsupported runtime")) warn(...words);
};
