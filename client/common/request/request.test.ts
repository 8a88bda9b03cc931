/*
 * Checks what requests send and what people are told, with fetch or a form's send replaced by
 * scripted answers. The first tests record the idempotency keys and forms that go out around a
 * lost answer: callRestWebService remembers a key until a save is answered or a load ends the
 * retries. The later ones follow answers and breakdowns to the words on the screen.
 */
import { afterEach, expect, test, vi } from "vitest";
import { getMessageNetwokErrorCommon } from "../phone/network";
import { isBusy } from "../screen/busy";
import { local } from "../stores";
import { failureText, operationFailed } from "./answer-texts";
import { callRestWebService, RequestFailed } from "./index";
import { loadNow } from "./load-now";
import { refused, save, saved } from "./save";
import { sendForm } from "./send-form";

// The remembered keys of unanswered saves are module state and outlast a test: the same body sent
// in a later one would go under its old key.
afterEach(() => vi.unstubAllGlobals());

test("a save that is sent again after a lost answer goes under the same idempotency key, and nothing else does", async () => {
  const keys: unknown[] = [];
  // One entry for each of the five sends. The second repeats a lost one and shares its key; its
  // answer drops the remembered keys, so the third gets a new one. The fourth has another text,
  // and its answer makes the fifth, though equal, new too: four keys.
  const answers = ["lost", "stored", "lost", "stored", "stored"];
  vi.stubGlobal("fetch", async (_url: string, { headers }: { headers: Record<string, string> }) => {
    keys.push(headers["Idempotency-Key"]);
    if (answers.shift() === "lost") throw new TypeError("The connection broke.");
    return Response.json({ responseCode: 100, responseMessage: "" });
  });
  for (const text of ["The door", "The door", "The door", "The door is locked", "The door is locked"])
    await callRestWebService("restAdminWsUrl", "translateText", { text, target: "nl" }, { once: true }).catch(
      () => undefined,
    );
  expect(keys[1]).toBe(keys[0]);
  expect(new Set(keys).size).toBe(4);
});

test("after a lost answer, whoever has looked at what is stored means the same save anew", async () => {
  const keys: unknown[] = [];
  vi.stubGlobal("fetch", async (_url: string, { headers }: { headers: Record<string, string> }) => {
    keys.push(headers["Idempotency-Key"]);
    if (keys.length === 1) throw new TypeError("The connection broke.");
    return Response.json({ responseCode: 100, responseMessage: "" });
  });
  const send = () => callRestWebService("restAdminWsUrl", "loadClients", {}, { once: true });
  await send().catch(() => undefined);
  // The load carries no key itself, but its answer empties the remembered ones. Without it the
  // second send, with the same address and body, would go out under keys[0] again.
  await loadNow("restAdminWsUrl", "loadClients", {});
  await send();
  expect(keys).toEqual([expect.any(String), undefined, expect.any(String)]);
  expect(keys[2]).not.toBe(keys[0]);
});

test("after a lost answer, another record with the same values has a key of its own, and so has the change that was set back and is made anew", async () => {
  const keys: string[] = [];
  const exchange = {
    send: async (_form: object, key: string) => {
      keys.push(key);
      // Both roles lose their first answer, so the third send is a retry for role 1.
      if (keys.length <= 2) throw new TypeError("The connection broke.");
      return { responseCode: 100, responseMessage: "" };
    },
    isStored: () => true,
  };
  for (const [roleId, before, menus] of [
    [1, "4", "4,5"],
    [2, "4", "4,5"],
    [1, "4", "4,5"],
    [2, "4,5", "4"],
    [2, "4", "4,5"],
  ] as const) {
    const form = { roleId, menus, loaded: { menus: before } };
    await sendForm("assignMenus", form, exchange).catch(() => undefined);
  }
  expect(keys[2]).toBe(keys[0]);
  // As keys[2] repeats keys[0], four different keys among five mean that the last send does not
  // share keys[1], though its values are the same.
  expect(new Set(keys).size).toBe(4);
});

test("a file that an earlier save has stored after all is not sent again with the next", async () => {
  const sent: object[] = [];
  const exchange = {
    send: async (form: object) => {
      sent.push(form);
      if (sent.length === 1) throw new TypeError("The connection broke.");
      return { responseCode: 100, responseMessage: "", attempt: 0 };
    },
    isStored: () => true,
  };
  const row = { id: 1, title: "Doors", imageFileName: "", titleFile: "" };
  const uploaded = { ...row, imageFileName: "door.png", titleFile: "AAAA" };
  const other = { ...uploaded, id: 2 };
  const loaded = { rows: [row, { ...row, id: 2 }] };
  const save = (rows: object[]) => {
    const form = { rows, loaded };
    return sendForm("savePage", form, exchange);
  };
  await save([uploaded, { ...row, id: 2 }]).catch(() => undefined);
  await save([{ ...uploaded, title: "Gates" }, other]);
  // Row 1 goes with its new title but with the empty file fields it was loaded with, while row 2
  // carries its file, which the first save did not contain.
  expect(sent.at(-1)).toMatchObject({ rows: [{ ...row, title: "Gates" }, other], loaded });
});

const signals = { saved, refused };
test.each([
  ["a success", { responseCode: 100 }, ["saved", "Here it is."]],
  ["a refusal", { responseCode: 205, responseMessage: "It is gone." }, ["refused", "It is gone."]],
  // The lists load again once the message was read.
  ["a breakdown", undefined, [getMessageNetwokErrorCommon(), "refused"]],
])("a load tells %s as a save does, without a key and a reload of the lists", async (_, answer, ofSave) => {
  const seen: unknown[] = [];
  const ends = Object.entries(signals).map(([name, signal]) => signal.subscribe(() => seen.push(name)));
  vi.stubGlobal("fetch", async (_url: string, { headers }: { headers: object }) => {
    seen.push({ isLocked: isBusy(), hasKey: "Idempotency-Key" in headers });
    return answer ? Response.json(answer) : Promise.reject(new TypeError("The connection broke."));
  });
  const outcomeOf = async (send: typeof loadNow) => {
    const notify = (message: string) => seen.push(message);
    await send("restAdminWsUrl", "loadClients", {}, { notify, texts: { 100: "Here it is." } });
    // tellOutcome does not wait for afterFailure, which runs in a microtask after notify. This
    // gives a late signal its turn before the list is emptied for the next run.
    await Promise.resolve();
    return seen.splice(0);
  };
  // A load sends neither signal, so the names saved and refused are taken out of what a save
  // tells: a breakdown leaves just its message.
  const ofLoad = ofSave.filter((told) => !(told in signals));
  expect(await outcomeOf(loadNow)).toEqual([{ isLocked: true, hasKey: false }, ...ofLoad]);
  expect(await outcomeOf(save)).toEqual([{ isLocked: true, hasKey: true }, ...ofSave]);
  for (const end of ends) end();
});

test("a breakdown shows the log's reference below the words for a lost network, and a stopped service is none", async () => {
  // The 500 brings a reference in its JSON. The 502 has no JSON and so no reference, which makes
  // it a stopped service, and its status text is dropped. The rejected fetch brings neither.
  const answers = [
    async () => Response.json({ reference: "r-17" }, { status: 500 }),
    async () => new Response("One moment, please.", { status: 502, statusText: "Bad Gateway" }),
    () => Promise.reject(new TypeError("The connection broke.")),
  ];
  const failures: RequestFailed[] = [];
  for (const answer of answers) {
    vi.stubGlobal("fetch", answer);
    const sent = callRestWebService("restAdminWsUrl", "loadClients", {}, { onLoss: "stay" });
    await sent.catch((error) => failures.push(error));
  }
  const words = "Network Connectivity is UnAvailable";
  // A screen may say why long after the next request.
  expect(failures.map((failure) => failureText(failure))).toEqual([
    `${words}\nReference r-17`,
    "The server did not answer.",
    words,
  ]);
});

test("a refusal is read in the language of the page, and in English where that has no words for it", async () => {
  local.write("languageLabelList", { refusal_moved: "Bitte aktualisieren Sie die Liste." });
  const readAs = async (messageKey: string) => {
    vi.stubGlobal("fetch", async () =>
      Response.json({ responseCode: 409, responseMessage: "Please refresh the list.", messageKey }),
    );
    return (await callRestWebService("restAdminWsUrl", "loadClients", {})).responseMessage;
  };
  // The label replaces responseMessage inside exchange, before the caller sees the answer.
  expect(await readAs("refusal_moved")).toBe("Bitte aktualisieren Sie die Liste.");
  expect(await readAs("refusal_new")).toBe("Please refresh the list.");
});

// Both errors have an empty reason, so the reference alone decides: with r-17 the service did
// answer, isNetworkLost is false, and nothing follows "msg =".
test.each([
  [new RequestFailed("/saveRole", ""), getMessageNetwokErrorCommon()],
  [new RequestFailed("/saveRole", "", "r-17"), "saveRole msg = , url = /saveRole, line = r-17"],
])("a named operation reports a breakdown, and a lost network in plain words", (error, told) => {
  expect(failureText(error, { failure: operationFailed("saveRole") })).toBe(told);
});
