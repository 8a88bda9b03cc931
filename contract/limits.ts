/**
 * The most characters of a text, by its kind, before it is encoded. No honest use comes near them, and they bound what a
 * request costs the others. What was stored before a limit stays.
 */
export const maxLength = {
  /** A name, a code, an address, a choice: of every text for which the contract names nothing else. */
  line: 500,
  search: 200,
  /** What is sent to many people. */
  message: 5000,
  /** A report, an answer, a response. What is longer goes in as a document. */
  writing: 20_000,
};

/** The most entries of a list within a request, where the contract names nothing else. */
export const maxSent = 1000;

/** The most entries that an organisation keeps in one of its lists, active or not. */
export const maxEntries = 2000;

/** The most people that one request changes, since other changes of the organisation wait for it. The page ticks ten. */
export const maxChanged = 100;
