import type { ServerResponse } from "node:http";
import type { Socket } from "node:net";
import { setImmediate } from "node:timers/promises";
import type { FastifyInstance } from "fastify";

/** A proxy that has just connected is about to send its request. */
const grace = 500;

/**
 * Makes a stop wait for open requests only. Node would also wait until connections time out: those that browsers and
 * proxies open in advance, and those that they keep after an answer.
 */
export function closeConnectionsOnStop(app: FastifyInstance) {
  const unused = new Set<Socket>();
  const open = new Map<ServerResponse, Socket>();
  app.server.on("connection", (socket: Socket) => {
    unused.add(socket);
    socket.once("close", () => unused.delete(socket));
  });
  app.server.on("request", ({ socket }, response: ServerResponse) => {
    unused.delete(socket);
    open.set(response, socket);
    response.once("close", () => open.delete(response));
  });
  app.addHook("preClose", async () => {
    // Accept what waits at the port, which takes up to two turns of the event loop: closing the port would reset it.
    await setImmediate();
    await setImmediate();
    for (const [response, socket] of open) {
      if (!response.headersSent) response.setHeader("Connection", "close");
      response.once("finish", () => socket.end());
    }
    setTimeout(() => {
      for (const socket of unused) socket.destroy();
    }, grace).unref();
  });
}
