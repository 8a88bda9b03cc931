import { once } from "node:events";
import type { Server, ServerResponse } from "node:http";
import { connect, type Socket } from "node:net";
import type { FastifyInstance } from "fastify";

/** A proxy that has just connected is about to send its request. */
const grace = 500;

/** Closing the port would reset what waits there. Connections are accepted in turn: once the last one is served, all are. */
async function acceptWaiting(server: Server) {
  const at = server.address();
  if (!at || typeof at === "string") return;
  const last = connect({ port: at.port, host: at.address });
  last.end();
  last.resume();
  // Some systems do not connect to "every address".
  await once(last, "close").catch(() => {});
}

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
    await acceptWaiting(app.server);
    for (const [response, socket] of open) {
      if (!response.headersSent) response.setHeader("Connection", "close");
      response.once("finish", () => socket.end());
    }
    setTimeout(() => {
      for (const socket of unused) socket.destroy();
    }, grace).unref();
  });
}
