/*
 * Saves a form several times over a connection that loses requests or answers, with the client's
 * `sendForm` on one side and the test service on the other. Each case adds a group named "Yard",
 * saves it under one name after another, and lets a colleague change it before the last save. That
 * save must succeed where nothing but the person's own earlier saves lies in between, and report a
 * conflict where it would undo a colleague's name.
 */
import { eq } from "drizzle-orm";
import { afterAll, beforeAll, expect, test } from "vitest";
import { sendForm } from "../../client/common/request/send-form";
import { saveConflict } from "../../contract/save-conflict";
import { single } from "../core/database";
import { ruleGroup } from "../tables/rules";
import { doneRequest } from "../tables/sign-in";
import { type Person, startTestService, type TestService } from "../testing/service";

let service: TestService;
let admin: Person;
beforeAll(async () => {
  service = await startTestService();
  admin = await service.as("admin");
  // Holds a name in the same project, so that a save under "Taken" is refused.
  await service.db.insert(ruleGroup).values({ clientId: 11, projectId: 21, name: "Taken" });
});
afterAll(() => service.close());

interface Case {
  /** The names with which the form is saved, one after the other. It was opened with "Yard". */
  names: string[];
  /** What becomes of each request: all are answered but these. */
  requests: ("lost" | "unheard" | "answered")[];
  /** Before the last save, a colleague switches the group off, and may rename it. */
  colleague?: string;
  /** The service no longer knows what it has answered. */
  isForgotten?: boolean;
  /**
   * The code of the last save, 100 where it is left out.
   */
  code?: number;
  stored: string;
}

// In "it arrived", "Dock" is stored but its answer is lost. The form still says that it loaded
// "Yard", yet saving "Port" must not count as a conflict, since the name in between is the
// person's own.
test.each<[string, Case]>([
  ["it never arrived", { names: ["Dock", "Port"], requests: ["lost"], stored: "Port" }],
  ["it arrived", { names: ["Dock", "Port"], requests: ["unheard"], stored: "Port" }],
  [
    "it arrived, and the name is changed back",
    { names: ["Dock", "Yard"], requests: ["unheard"], stored: "Yard" },
  ],
  [
    "the same is sent again after a colleague's other name",
    { names: ["Dock", "Dock"], requests: ["unheard"], colleague: "Pier", stored: "Pier" },
  ],
  [
    "a colleague has changed the same after it",
    { names: ["Dock", "Port"], requests: ["unheard"], colleague: "Pier", code: saveConflict, stored: "Pier" },
  ],
  [
    "a colleague has changed the same, and it never arrived",
    { names: ["Dock", "Port"], requests: ["lost"], colleague: "Pier", code: saveConflict, stored: "Pier" },
  ],
  ["it was refused", { names: ["Taken", "Port"], requests: ["unheard"], stored: "Port" }],
  [
    "only the second of two arrived",
    { names: ["Dock", "Port", "Yard"], requests: ["lost", "unheard"], stored: "Yard" },
  ],
  [
    "the first of two arrived, and the second never did",
    { names: ["Dock", "Port", "Yard"], requests: ["unheard", "lost"], stored: "Yard" },
  ],
  [
    "both of two arrived",
    { names: ["Dock", "Port", "Yard"], requests: ["unheard", "answered", "unheard"], stored: "Yard" },
  ],
  [
    "a refusal follows, and then the name is changed back",
    { names: ["Dock", "Taken", "Yard"], requests: ["unheard"], stored: "Yard" },
  ],
  [
    "the service has forgotten it",
    { names: ["Dock", "Port"], requests: ["unheard"], isForgotten: true, code: saveConflict, stored: "Dock" },
  ],
])("after a lost answer, a colleague's work stays: %s", async (_name, { names, requests, ...then }) => {
  const place = { userId: admin.userId, clientId: 11, projectId: 21 };
  const added = await service.db
    .insert(ruleGroup)
    .values({ clientId: 11, projectId: 21, name: "Yard" })
    .returning();
  const ruleGroupId = single(added).id;
  const isGroup = eq(ruleGroup.id, ruleGroupId);
  // A copy, as `shift` empties it. Requests take their fates in the order in which they are sent;
  // when none is left, they are answered.
  const fates = [...requests];
  const press = (ruleGroupName: string) => {
    const formOf = (name: string) => ({
      ruleGroup: { ...place, ruleGroupId, ruleGroupName: name, active: "Y" as const },
    });
    // The form is never loaded anew, so it claims "Yard" throughout. "Y" stands on both sides, so
    // the switch does not count as changed.
    const form = { ...formOf(ruleGroupName), loaded: formOf("Yard") };
    return sendForm("saveRuleGroup", form, {
      async send(sent, key) {
        const fate = fates.shift();
        // Thrown before the call: the service has not seen this request.
        if (fate === "lost") throw new Error("It never arrived.");
        const headers = { "idempotency-key": key };
        const answer = await admin.call("restMatrelWsUrl", "saveRuleGroup", sent as typeof form, headers);
        // Thrown after the call: the service has stored or refused it, and the client cannot tell
        // which.
        if (fate === "unheard") throw new Error("The answer was lost.");
        return answer;
      },
      isStored: ({ responseCode }) => responseCode === 100,
    });
  };
  // A failure is what these saves are meant to meet. The last one is not caught, as its answer is
  // judged.
  for (const name of names.slice(0, -1)) await press(name).catch(() => {});
  // An undefined name is left out of the update by Drizzle, so without a colleague's name just the
  // switch changes.
  await service.db.update(ruleGroup).set({ active: false, name: then.colleague }).where(isGroup);
  // With its answers gone, the service cannot tell that "Dock" came from the same person, and the
  // next save ends in a conflict.
  if (then.isForgotten) await service.db.delete(doneRequest);
  const { responseCode } = await press(names.at(-1) ?? "");
  const { name, active } = single(await service.db.select().from(ruleGroup).where(isGroup));
  // Removed before the comparison, so that a failing case leaves no group whose name would get in
  // the way of the next.
  await service.db.delete(ruleGroup).where(isGroup);
  // The group stays switched off in all cases, although the form sends "Y": the colleague's change
  // survives even a save that succeeds.
  expect({ responseCode, name, active }).toEqual({
    responseCode: then.code ?? 100,
    name: then.stored,
    active: false,
  });
});
