import { stripDocument } from "./documents";

const maxUnpackedBytes = 256 * 1024 * 1024;
/** Twice the largest document that can be sent. A photo that was packed once more stays unpacked, and may grow a thousandfold. */
const maxStrippedBytes = 20 * 1024 * 1024;

/** The library inflates streams without a limit, so this process caps the size of its arrays. */
globalThis.Uint8Array = new Proxy(Uint8Array, {
  construct(array, given) {
    if (Number(given[0]) > maxUnpackedBytes) throw new RangeError("This document unpacks to too much.");
    // Passing the third argument on makes each array twenty times slower, and decrypting makes a million of them.
    return Reflect.construct(array, given);
  },
});

/** Strips one document and exits. */
process.once("message", async (document: Uint8Array) => {
  const stripped = await stripDocument(document).catch(() => undefined);
  const answer = stripped && stripped.length <= maxStrippedBytes ? { stripped } : {};
  process.send?.(answer, () => process.exit());
});
