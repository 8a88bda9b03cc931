/*
 * Strips the one picture in `workerData` on a thread of its own and posts the bytes back.
 */
import { parentPort, workerData } from "node:worker_threads";
import { stripPicture } from "./pictures";

const { picture, kind } = workerData as { picture: Uint8Array; kind: string };
/**
 * The copy has an `ArrayBuffer` of its own to transfer; a small `Buffer` may share a pool.
 */
const stripped = new Uint8Array(
  stripPicture(Buffer.from(picture.buffer, picture.byteOffset, picture.length), kind),
);
parentPort?.postMessage(stripped, [stripped.buffer]);
