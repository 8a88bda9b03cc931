import Fastify from "fastify";

/** The yardstick of bench/load.ts: a route that does nothing. */
const app = Fastify();
app.post("/*", async () => ({ responseCode: 100 }));
process.send?.(`${await app.listen({ port: 0, host: "127.0.0.1" })}/`);
