import { documentWithoutOwner } from "./documents";

const mostUnpacked = 256 * 1024 * 1024;

/** The reader of documents unpacks whatever there is into ever larger arrays. This process is its own: here they end. */
globalThis.Uint8Array = new Proxy(Uint8Array, {
  construct(array, [length, ...more], made) {
    if (Number(length) > mostUnpacked) throw new RangeError("This document unpacks to too much.");
    return Reflect.construct(array, [length, ...more], made);
  },
});

/** Takes one document, answers with what is left of it, and ends. */
process.once("message", async (document: Uint8Array) => {
  const plain = await documentWithoutOwner(document).catch(() => undefined);
  process.send?.({ plain }, () => process.exit());
});
