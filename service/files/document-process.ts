import { stripDocument } from "./documents";

const maxUnpackedBytes = 256 * 1024 * 1024;

/** The library inflates streams without a limit, so this process caps the size of its arrays. */
globalThis.Uint8Array = new Proxy(Uint8Array, {
  construct(array, [length, ...more], made) {
    if (Number(length) > maxUnpackedBytes) throw new RangeError("This document unpacks to too much.");
    return Reflect.construct(array, [length, ...more], made);
  },
});

/** Strips one document and exits. */
process.once("message", async (document: Uint8Array) => {
  const stripped = await stripDocument(document).catch(() => undefined);
  process.send?.({ stripped }, () => process.exit());
});
