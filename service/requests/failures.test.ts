/*
 * Tests `answerFailures` on small Fastify apps without the rest of the service. The first test
 * listens on a real port, because it needs a connection that can break, and judges by the log. The
 * second injects its requests and judges by the answers, which depend on the `Accept` header and
 * the method.
 */
import type { AddressInfo } from "node:net";
import { setTimeout as passing } from "node:timers/promises";
import Fastify from "fastify";
import { expect, test } from "vitest";
import { answerFailures } from "./failures";

test("a client that goes away before its answer is no breakdown, and a fault of ours still is", async () => {
  const lines: string[] = [];
  const app = Fastify({ logger: { level: "info", stream: { write: (line: string) => lines.push(line) } } });
  answerFailures(app);
  // Both routes lose their client in the same way, so only the error tells them apart. The pause
  // lets the closed socket reach the reply, whose `destroyed` is read once the error is thrown.
  const failing = (error: Error) => async (request: { raw: { socket: { destroy(): void } } }) => {
    request.raw.socket.destroy();
    await passing(20);
    throw error;
  };
  // What an answer ends with that was still being compressed.
  const cut = Object.assign(new Error("Premature close"), { code: "ERR_STREAM_PREMATURE_CLOSE" });
  app.post("/left", failing(cut));
  app.post("/broken", failing(new Error("A table is missing")));
  await app.listen({ port: 0, host: "127.0.0.1" });
  const { port } = app.server.address() as AddressInfo;
  const logged = async (path: string) => {
    lines.length = 0;
    // The short body has been read in full before the handler runs. The request therefore does not
    // count as aborted, and the error's code has to decide.
    const request = fetch(`http://127.0.0.1:${port}${path}`, { method: "POST", body: "read" });
    await expect(request).rejects.toThrow();
    // The client may see the broken connection before the server has written its line, hence the
    // polling.
    await expect.poll(() => lines.join()).toMatch(/went away|broke down/);
    return lines.join();
  };
  expect(await logged("/left")).not.toContain("broke down");
  expect(await logged("/broken")).toContain("A table is missing");
  await app.close();
});

test("a breakdown answers pages' requests by JSON, and people by a page that goes on by itself and sends no form twice", async () => {
  // A fixed id lets the tests look for the exact reference in the answers.
  const app = Fastify({ genReqId: () => "b5506dcbf0" });
  answerFailures(app);
  app.route({
    method: ["GET", "POST"],
    url: "/broken",
    handler: async () => {
      throw new Error("A table is missing");
    },
  });
  const answerTo = (accept: string, method: "GET" | "POST" = "GET") =>
    app.inject({ method, url: "/broken?ui_locales=de", headers: { accept } });
  const toPage = await answerTo("*/*", "POST");
  expect(toPage.json()).toMatchObject({ responseCode: 500, reference: "b5506dcbf0" });
  expect(toPage.headers).not.toHaveProperty("refresh");
  const shown = await answerTo("text/html,*/*;q=0.8");
  expect(shown).toMatchObject({ statusCode: 500, headers: { refresh: "5" } });
  expect(shown.body).toMatch(/Bitte warten Sie.*Kennung<\/span> b5506dcbf0/s);
  const afterForm = await answerTo("text/html,*/*;q=0.8", "POST");
  // A bare "5" would load the same address again. After a form the page names another one, so the
  // browser goes on with a GET and the form is not sent a second time.
  expect(afterForm.headers.refresh).toBe("5; url=/CVoxtrelApp/index");
});
