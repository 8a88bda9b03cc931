/*
 * Calls the endpoints for events, reply options and escalation methods on a started test service
 * with the demo data, once as an administrator of client 11 and once as one of client 12. All
 * tests share that service and its database, and what they save stays, so they find their rows as
 * the latest event, by a fixed id or within the second organisation. saveEvent copies the demo
 * event, so a test states only what it changes.
 */
import { eq } from "drizzle-orm";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { SmsNode } from "../../contract/notices/events";
import { single } from "../core/database";
import { demoRules } from "../rules/shared";
import { riskType } from "../tables/lookup-lists";
import { type Person, startTestService, type TestService } from "../testing/service";
import { demoEventId } from "./demo";

const root = "restEventNotifyWsUrl";
/**
 * This place and the next lie in different organisations. Mixing a caller of one with a place or
 * an id of the other has to end in 404.
 */
const here = { userId: 0, clientId: 11, projectId: 21 };
const there = { userId: 0, clientId: 12, projectId: 23 };

let service: TestService;
let admin: Person;
let foreigner: Person;
/**
 * An event must have a risk type, so the second organisation needs one of its own before any of
 * its saves can succeed.
 */
let foreignRiskId: number;
beforeAll(async () => {
  service = await startTestService();
  [admin, foreigner] = [await service.as("admin"), await service.as("admin.k")];
  foreignRiskId = single(await service.db.select().from(riskType).where(eq(riskType.clientId, 12))).id;
});
afterAll(() => service.close());

/**
 * "-1" asks for active and inactive events alike. A refused call may carry no list, which then
 * counts as empty.
 */
const listed = async (active = "-1") =>
  (await admin.call(root, "getEventNotificationList", { ...here, active })).eventNotifications ?? [];

/**
 * Sends the demo event as a new one, since its id is set to 0. `changes` is spread last, so a test
 * that passes an eventId saves that event instead. The list and the save name the segments
 * differently, hence the copy to `eventGroup`, and `more` is for what stands beside the event,
 * such as `extras`.
 */
async function saveEvent(changes: object, more = {}, by = admin, place = here) {
  const demo = single((await listed()).filter(({ eventId }) => eventId === demoEventId));
  const eventNotification = {
    ...demo,
    ...place,
    eventId: 0,
    eventGroup: demo.customerGroupId,
    ruleIds: demo.ruleIds ?? "",
    ...changes,
  };
  return (await by.call(root, "saveEventNotification", { ...place, eventNotification, ...more }))
    .responseCode;
}
/**
 * The list is ordered by the time of saving, so the event saved last is at its end, whether it is
 * new or changed.
 */
const latest = async () => single((await listed()).slice(-1));

test("an event is stored decoded, keeps its exclusions through a save without them, and is switched off", async () => {
  const extras = { excludeRuleIds: String(demoRules.businesses), emailTemplateId: 1, isClamoro: "Y" };
  // The message is decoded and the name is not, so a name that looks encoded must come back
  // unchanged. An empty `active` counts as switched on.
  await saveEvent(
    { eventName: "50%20", message: "a%20b%0A", escalationHeaderId: null, active: "" },
    { extras },
  );
  const made = await latest();
  expect(made).toMatchObject({
    eventName: "50%20",
    message: "a b\n",
    escHeaderName: null,
    active: "Y",
    ...extras,
  });
  // No extras are sent this time. Their three fields must keep their values and not be cleared,
  // which the next expectation checks.
  await saveEvent({ eventId: made.eventId, reachoutPercentage: 12.5 });
  expect(await latest()).toMatchObject({ eventId: made.eventId, reachoutPercentage: 12.5, ...extras });
  // "Y" is the state that the caller sees, so this call switches the event off.
  await admin.call(root, "statusUpdateEventNotification", { ...here, ...made, active: "Y" });
  expect((await listed("Y")).map(({ eventId }) => eventId)).not.toContain(made.eventId);
});

test("bad values and ids of another organisation are refused", async () => {
  // Two values just outside the range of 0 to 100, and a name that is empty once trimmed.
  const bad = [{ reachoutPercentage: 101 }, { reachoutPercentage: -1 }, { eventName: " " }];
  for (const changes of bad) expect(await saveEvent(changes)).toBe(400);
  // A minimal event that the second organisation may save, as the expectation of 100 further down
  // proves. Each 404 before it is thus due to the one id that was put in.
  const own = {
    riskId: foreignRiskId,
    eventGroup: "",
    ruleIds: "",
    resolutions: "",
    escalationHeaderId: null,
  };
  const demo = single((await listed()).filter(({ eventId }) => eventId === demoEventId));
  // All these ids belong to the first organisation, and they are tried one at a time. The field
  // name is part of the expectation so that a failure shows which one got through.
  const { eventId, riskId, ruleIds, resolutions, escalationHeaderId, customerGroupId: eventGroup } = demo;
  for (const [field, value] of Object.entries({
    eventId,
    riskId,
    ruleIds,
    resolutions,
    escalationHeaderId,
    eventGroup,
  }))
    expect([field, await saveEvent({ ...own, [field]: value }, {}, foreigner, there)]).toEqual([field, 404]);
  // The mail template of the demo data belongs to client 11, so client 12 may not attach it.
  const extras = { excludeRuleIds: "", emailTemplateId: 51, isClamoro: "N" };
  expect(await saveEvent(own, { extras }, foreigner, there)).toBe(404);
  expect(await saveEvent(own, {}, foreigner, there)).toBe(100);
  expect((await admin.call(root, "getEventNotificationList", there)).responseCode).toBe(404);
  expect(
    (await foreigner.call(root, "statusUpdateEventNotification", { ...there, ...demo, active: "Y" }))
      .responseCode,
  ).toBe(404);
});

test("IVR options form no circle, are deleted leaf first, and go from event 0 to the new event", async () => {
  // Event 0 stands for options entered before their event exists. They are kept for their author
  // until the event is saved.
  const store = (resolutionName: string, parentId = 0, resolutionId = 0, eventId = 0) =>
    admin.call(root, "saveIvrOptionForEvent", {
      ...here,
      ivrOption: { eventId, resolutionId, resolutionName, parentId, followUp: parentId ? "Y" : "N" },
    });
  const remove = async (resolutionId = 0, by = admin, place = here) =>
    (await by.call(root, "deleteIvrOptionForEvent", { ...place, ivrOption: { resolutionId } })).responseCode;
  const names = async (eventId: number) =>
    (await admin.call(root, "getIvrOptionsForEvent", { ...here, eventId })).ivrOption?.map(
      (one) => one.resolutionName,
    );
  const { resolutionId: a } = await store("A");
  const { resolutionId: b } = await store("B", a);
  const { resolutionId: c } = await store("C", b);
  // A is above B and B above C, so putting A under C would close a circle. The second try makes A
  // its own parent.
  expect([(await store("A", c, a)).responseCode, (await store("A", a, a)).responseCode]).toEqual([400, 400]);
  // A is still a draft, so an option of the demo event cannot hang under it.
  expect((await store("Of another event", a, 0, demoEventId)).responseCode).toBe(404);
  // B still has C below it and is refused with 400. C is hidden from the other organisation, and
  // its owner may delete it because it is a leaf.
  expect([await remove(b), await remove(c, foreigner, there), await remove(c)]).toEqual([400, 404, 100]);
  // B has to leave A first. Moving A under B while B is still under A would be refused as a
  // circle.
  await store("B", 0, b);
  await store("A", b, a);
  await saveEvent({ eventName: "With options" });
  // The new event has taken over both options, with the parent listed first, and no drafts are
  // left under event 0.
  expect([await names((await latest()).eventId), await names(0)]).toEqual([["B", "A"], []]);
});

test("removing an SMS option takes all its follow-ups, and only in the own event", async () => {
  const ofTree = { ...here, eventId: demoEventId };
  const tree = async () =>
    (await admin.call("restOstrelWsUrl", "getSmsReponseMappingTree", { ...ofTree, active: "Y" }))
      .responseOptionsTree?.[0];
  // The body is sent encoded and is expected as "Reply 1 & wait" at the end of the test.
  const add = (smsOptionText: string, parentId: number) =>
    admin.call("restOstrelWsUrl", "saveSmsReponseMappingTree", {
      ...ofTree,
      smsOptionText,
      parentId,
      smsOptionId: 0,
      eventName: "",
      smsBody: "Reply%201%20%26%20wait",
      postfixMessage: "",
    });
  // Walks the tree depth first, so a parent comes before its follow-ups and the expected list also
  // shows the order of siblings.
  const names = (node?: SmsNode): string[] => (node ? [node.text, ...node.children.flatMap(names)] : []);
  // 55 is the demo option "Accept", itself below 54, so "Deep" lies two levels under "Offer".
  await add("Deep", 55);
  await add("Top", 0);
  expect(names(await tree())).toEqual(["Root", "Offer", "Accept", "Deep", "Call me", "Top"]);
  // "Deep" is not among the ids, yet has to disappear with its parent 55. "Top" is not below any
  // of them and must stay.
  const remove = (by: Person, body: typeof ofTree) =>
    by.call("restOstrelWsUrl", "deleteSmsReponseMappingTree", { ...body, smsOptionIds: "54,55,56" });
  expect((await remove(foreigner, { ...there, eventId: 0 })).responseCode).toBe(404);
  await remove(admin, ofTree);
  expect((await tree())?.children).toMatchObject([{ text: "Top", attributes: { body: "Reply 1 & wait" } }]);
});

test("an escalation method keeps its steps together, within its organisation", async () => {
  const config = "restConfigurationWsUrl";
  // The lists come as one array with empty strings as defaults, so an empty array sends a method
  // without steps.
  const store = async (
    headerId: number,
    [contactMethodName = "", order = "", maxAttempts = "", intervalDays = ""]: string[],
  ) => {
    const escalationHeader = { headerId, headerName: "Steps", active: "Y" } as const;
    const escalationDetail = { contactMethodName, order, maxAttempts, intervalDays };
    const method = { ...there, escalationHeader, escalationDetail };
    return (await foreigner.call(config, "saveEscalationDetail", method)).responseCode;
  };
  const methods = async (active: string) =>
    (await foreigner.call(config, "getEscalationDetailList", { ...there, active })).escalationDetails ?? [];
  // Blank items inside the lists must survive: the first step has no order and the second no
  // number of attempts.
  expect(await store(0, ["1,3", ",2", "3,", "0,0"])).toBe(100);
  const made = single(await methods("Y"));
  expect(made).toMatchObject({ contactMethodId: "1,3", order: ",2", maxAttempts: "3," });
  // The first has two orders for one method, the second names a method that does not exist, and
  // the third tries to overwrite one of the other organisation.
  expect([
    await store(0, ["1", "1,2", "3", "0"]),
    await store(0, ["9", "1", "3", "0"]),
    await store(51, []),
  ]).toEqual([400, 400, 404]);
  await foreigner.call(config, "statusUpdateEscalationDetail", {
    ...there,
    escalationHeaderId: made.headerId,
    active: "Y",
  });
  expect([await methods("Y"), await methods("-1")]).toMatchObject([[], [{ active: "N" }]]);
});
