/*
 * Tests text translation end to end, with a small local server in place of the translation
 * service. The service under test is started with that server's address and a key; what it asks
 * lands in one shared list and what it logs in another. The tests share both lists and run in
 * order: each one that compares requests empties the list first or relies on the one before having
 * done so.
 */
import { createServer, type IncomingMessage } from "node:http";
import type { AddressInfo } from "node:net";
import { text as readText } from "node:stream/consumers";
import { afterAll, beforeAll, expect, test } from "vitest";
import { addConcern } from "../../testing/concerns";
import { startTestService, type TestService } from "../../testing/service";

/** Stands where the translation service does and notes how it is asked. */
const asked: { url?: string; key: unknown; body: { q: string; target?: string } }[] = [];
/**
 * The words in the text choose the answer, so a test picks its failure by what it sends.
 */
const cloud = createServer(async (request: IncomingMessage, response) => {
  const body = JSON.parse(await readText(request));
  asked.push({ url: request.url, key: request.headers["x-goog-api-key"], body });
  // Comes before the branch on the path, so that detection itself fails.
  if (body.q.includes("unreadable")) return response.writeHead(400).end("{}");
  if (request.url?.endsWith("detect"))
    return response.end(
      JSON.stringify({ data: { detections: [[{ language: body.q.startsWith("Hij") ? "nl" : "en" }]] } }),
    );
  // Detection has already answered "en" for such a text; the failure hits the second request.
  if (body.q.includes("too hard")) return response.writeHead(500).end("<html>");
  response.end(
    JSON.stringify({ data: { translations: [{ translatedText: "Hij zei &#39;nee&#39; &#38; &lt;b&gt;" }] } }),
  );
});

let service: TestService;
const lines: string[] = [];
// Port 0 lets the system pick a free one, which is known only after listening has begun. The
// service therefore starts last.
beforeAll(async () => {
  await new Promise<void>((resolve) => cloud.listen(0, "127.0.0.1", resolve));
  const { port } = cloud.address() as AddressInfo;
  const env = { TRANSLATION_URL: `http://127.0.0.1:${port}`, TRANSLATION_KEY: "a-secret-key" };
  service = await startTestService(env, (line) => lines.push(line));
});
afterAll(async () => {
  await service.close();
  cloud.close();
});

const translate = async (text: string, target = "nl") =>
  (await service.as("reporter")).call("restAdminWsUrl", "translateText", { text, target });

test("strangers translate nothing", async () => {
  const answer = await service.stranger.call("restAdminWsUrl", "translateText", {
    text: "Hello",
    target: "nl",
  });
  expect(answer.responseCode).toBe(401);
  // A refusal must come before anything is sent out.
  expect(asked).toEqual([]);
});

test("the language is asked for first, then the translation; texts come as plain text", async () => {
  const answer = await translate("He said 'no' & <b>");
  // The quotes and the ampersand are decoded, while the references for angle brackets stay as they
  // are.
  expect(answer).toMatchObject({
    responseCode: 100,
    source: "en",
    translated: "Hij zei 'nee' & &lt;b&gt;",
  });
  // Taking the entries out leaves the list empty for the next test.
  expect(asked.splice(0)).toMatchObject([
    { url: "/language/translate/v2/detect", key: "a-secret-key", body: { q: "He said 'no' & <b>" } },
    { url: "/language/translate/v2", body: { source: "en", target: "nl", format: "text" } },
  ]);
});

test("a text that is in the wanted language already comes back unchanged, after one request", async () => {
  // The tags return as typed, since the text is handed back without passing through the decoding.
  expect((await translate("Hij zei <b>nee</b>")).translated).toBe("Hij zei <b>nee</b>");
  expect(asked.splice(0)).toHaveLength(1);
});

test("failures are told apart, and neither address nor log holds text or key", async () => {
  // Failed detection gives 422, and a failed translation after detection gives 502.
  expect((await translate("unreadable secret")).responseCode).toBe(422);
  expect((await translate("too hard secret")).responseCode).toBe(502);
  // These are 12,000 characters; the last test shows that 10,000 are accepted.
  expect((await translate("secret".repeat(2000))).responseCode).toBe(400);
  expect((await translate("secret", "no such language")).responseCode).toBe(400);
  expect(asked.map(({ url }) => url).join()).not.toMatch(/secret/);
  // Without lines in the log, the check below would prove nothing.
  expect(lines.length).toBeGreaterThan(2);
  expect(lines.join()).not.toMatch(/secret/);
});

test("without a translation service a few phrases translate, and others say that they do not", async () => {
  const plain = await startTestService();
  const manager = await plain.as("manager");
  const ask = (text: string, target: string) =>
    manager.call("restAdminWsUrl", "translateText", { text, target });
  // Split into "Hola." and the question, each found as a phrase, then joined with a blank.
  expect(await ask("Hola. ¿Cuándo ocurrió esto?", "en")).toMatchObject({
    source: "es",
    translated: "Hello. When did this happen?",
  });
  // "de" and "is" count 2 for Dutch, so the language is recognised, but the sentence is no known
  // phrase.
  expect((await ask("De machine in hal 3 is kapot", "en")).responseCode).toBe(502);
  // No common word matches, so there is no language to translate from.
  expect((await ask("xyz", "en")).responseCode).toBe(422);
  await plain.close();
});

test("one person translates 300,000 characters a day, in dialogs and conversations together", async () => {
  const manager = await service.as("manager");
  const ask = () =>
    manager.call("restAdminWsUrl", "translateText", { text: "a".repeat(10_000), target: "nl" });
  // 30 times 10,000 characters use up the 300,000 exactly, and the last of them still passes.
  for (let i = 0; i < 30; i++) expect((await ask()).responseCode).toBe(100);
  asked.length = 0;
  expect(await ask()).toMatchObject({ responseCode: 429, messageKey: "refusal_translations" });
  const voxtrelId = await addConcern(service.db);
  // Opening a conversation draws on the same allowance as the dialog.
  const conversation = { userId: manager.userId, clientId: 11, projectId: 21, languageId: 1, voxtrelId };
  const opened = await manager.call("restVoxtrelWorkListWsUrl", "loadVoxtrelDetailsByVoxtrelIdTranslate", {
    ...conversation,
    translateLanguage: "nl",
  });
  expect(opened.responseCode).toBe(429);
  expect(asked).toEqual([]);
  // The count is kept for each person, so the reporter is not affected by the manager.
  expect((await translate("Hello")).responseCode).toBe(100);
});
