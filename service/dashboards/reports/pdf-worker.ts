import { parentPort, workerData } from "node:worker_threads";
import { writePdf } from "./pdf";

/** Fonts of many scripts take seconds to open and to embed. */
void writePdf(workerData).then((pdf) => parentPort?.postMessage(new Uint8Array(pdf)));
