import { randomBytes } from "node:crypto";
import { Readable } from "node:stream";
import { json } from "node:stream/consumers";
import type { FastifyRequest } from "fastify";
import { expect, test } from "vitest";
import { extractAttachment } from "./attachment-stream";

const file = randomBytes(301);
const text = 'Tür 扉 "imageData":"not this';
const body = JSON.stringify({ before: text, imageData: file.toString("base64"), after: text });

function extract(sent: string, chunkSize: number, limit = 10_000) {
  const bytes = Buffer.from(sent);
  const chunks = Array.from({ length: Math.ceil(bytes.length / chunkSize) }, (_, i) =>
    bytes.subarray(i * chunkSize, (i + 1) * chunkSize),
  );
  const request = { headers: {} } as FastifyRequest;
  return extractAttachment(request, Readable.from(chunks), "imageData", limit).then(async (rest) => ({
    rest: await json(rest),
    attachment: request.attachment,
  }));
}

test.each([1, 5, 64, 10_000])(
  "the file and the other fields arrive whole in chunks of %i bytes",
  async (size) => {
    for (const sent of [body, body.replaceAll("/", "\\/")])
      expect(await extract(sent, size)).toEqual({
        rest: { before: text, imageData: "", after: text },
        attachment: file,
      });
  },
);

test("a body without a stated length ends at the limit", () =>
  expect(extract(body, 64, 100)).rejects.toThrow("too large"));
