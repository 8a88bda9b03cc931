import { documentWithoutOwner } from "./documents";

/** A program of its own: takes one document, answers with what is left of it, and ends. */
process.once("message", async (document: Uint8Array) => {
  const plain = await documentWithoutOwner(document).catch(() => undefined);
  process.send?.({ plain }, () => process.exit());
});
