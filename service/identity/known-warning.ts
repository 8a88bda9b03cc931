/** The identity library warns of Node 20, on which it works: our tests run it there. */
const warn = console.warn;
console.warn = (...words: unknown[]) => {
  if (!String(words[0]).includes("oidc-provider WARNING: Unsupported runtime")) warn(...words);
};
