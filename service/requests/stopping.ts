import type { Socket } from "node:net";
import type { FastifyInstance } from "fastify";

/** A proxy that has just connected is about to send its request. */
const grace = 500;

/**
 * Ends the connections on which no request has come: browsers and proxies open some in advance, and Node would wait for
 * them until they time out.
 */
export function closeUnusedConnections(app: FastifyInstance) {
  const unused = new Set<Socket>();
  app.server.on("connection", (socket: Socket) => {
    unused.add(socket);
    socket.once("close", () => unused.delete(socket));
  });
  app.server.on("request", ({ socket }) => unused.delete(socket));
  app.addHook("preClose", async () => {
    setTimeout(() => {
      for (const socket of unused) socket.destroy();
    }, grace).unref();
  });
}
