/// <reference lib="es2024.sharedmemory" />
import { Readable } from "node:stream";
import { setImmediate } from "node:timers/promises";
import { errorCodes, type FastifyRequest } from "fastify";

/** A body of text alone is quicker to parse whole. */
const smallBody = 8000;

/** Decodes base64 that arrives in pieces of any length. */
function base64Decoder(maxLength: number) {
  const size = Math.ceil(maxLength * 0.75);
  // Shared memory goes to the picture worker without a copy. With a maximum it is not zeroed in one go, which can
  // hold everybody for 200 ms.
  const bytes = Buffer.from(new SharedArrayBuffer(size, { maxByteLength: size }), 0, size);
  let length = 0;
  let rest = "";
  return {
    add(piece: string) {
      // JSON may escape line breaks and slashes. A last backslash waits for the next piece.
      const sent = rest + piece;
      const text = sent.includes("\\") || sent.includes(" ") ? sent.replace(/\\[nrt]|\\(?=.)| /g, "") : sent;
      const whole = text.endsWith("\\") ? text.length - 1 : text.length;
      const end = whole - (whole % 4);
      length += bytes.write(text.slice(0, end), length, "base64");
      rest = text.slice(end);
    },
    finish: () => bytes.subarray(0, length + bytes.write(rest, length, "base64")),
  };
}

/**
 * Takes a base64 field out of a JSON body while it arrives, into `request.attachment`, and returns the body with that
 * field empty. Parsing and decoding 40 MB in one go would hold up every other request.
 */
export async function extractAttachment(
  request: FastifyRequest,
  payload: Readable,
  field: string,
  limit: number,
) {
  const expected = Number(request.headers["content-length"] ?? limit);
  if (expected > limit) throw new errorCodes.FST_ERR_CTP_BODY_TOO_LARGE();
  if (Number(request.headers["content-length"]) < smallBody) return payload;
  const opening = `"${field}":"`;
  const pieces: string[] = [];
  let decoder: ReturnType<typeof base64Decoder> | undefined;
  let received = 0;
  let tail = "";
  for await (const chunk of payload.iterator({ destroyOnReturn: false })) {
    // On a fast line many chunks wait at once; other requests get a turn between them.
    await setImmediate();
    // Latin-1 leaves the bytes as they are, also where a chunk ends inside a character.
    let text = (Buffer.isBuffer(chunk) ? chunk : Buffer.from(chunk)).toString("latin1");
    received += text.length;
    if (received > expected) throw new errorCodes.FST_ERR_CTP_BODY_TOO_LARGE();
    if (!decoder) {
      const found = (tail + text).indexOf(opening);
      const start = found < 0 ? text.length : found + opening.length - tail.length;
      tail = (tail + text).slice(-opening.length);
      pieces.push(text.slice(0, start));
      text = text.slice(start);
      if (found >= 0) decoder = base64Decoder(expected);
    }
    if (decoder && !request.attachment) {
      const end = text.indexOf('"');
      decoder.add(end < 0 ? text : text.slice(0, end));
      if (end < 0) continue;
      request.attachment = decoder.finish();
      text = text.slice(end);
    }
    pieces.push(text);
  }
  const body = Readable.from([Buffer.from(pieces.join(""), "latin1")], { objectMode: false });
  // Fastify compares this with Content-Length.
  return Object.assign(body, { receivedEncodedLength: received });
}

declare module "fastify" {
  interface FastifyRequest {
    /** The decoded `attachmentField`. Where it is missing, the field in the body holds the base64 as it was sent. */
    attachment: Buffer | undefined;
  }
}
