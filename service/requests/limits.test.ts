/*
 * Sends texts and lists that reach or pass their limits, and checks which are refused and with
 * what message. The later tests turn to what is in the database already: an overlong text or a
 * full list must not stop an edit that adds nothing to it. Such rows are inserted directly, past
 * the endpoints. The tests share one service and the two people signed in at the start.
 */
import { eq } from "drizzle-orm";
import { afterAll, beforeAll, expect, test } from "vitest";
import { maxEntries, maxLength } from "../../contract/limits";
import { single } from "../core/database";
import { concernResponse } from "../tables/concerns";
import { incidentLocation, reportAction } from "../tables/lookup-lists";
import { addConcern } from "../testing/concerns";
import { endpoints } from "../testing/endpoints";
import { type Person, startTestService, type TestService } from "../testing/service";

const workList = "restVoxtrelWorkListWsUrl";
let service: TestService;
let admin: Person;
let manager: Person;
/**
 * The fields that say who asks and where. They are filled in after signing in, when the manager's
 * id is known.
 */
let asked: { userId: number; clientId: number; projectId: number; languageId: number };
beforeAll(async () => {
  service = await startTestService();
  [admin, manager] = [await service.as("admin"), await service.as("manager")];
  asked = { userId: manager.userId, clientId: 11, projectId: 21, languageId: 1 };
});
afterAll(() => service.close());

/** Each sign takes nine characters on its way. */
const written = (length: number) => encodeURIComponent("門".repeat(length));

test("a text fits up to its limit, which counts what was typed, and a longer one is refused with the limit", async () => {
  const ask = async (length: number) => {
    // A concern of its own for each length, so that the first question cannot influence the
    // second.
    const workListId = String(await addConcern(service.db));
    const question = { status: "New", replyAction: "TeacherRequest", replyComment: written(length) } as const;
    return manager.call(workList, "saveTeacherReplyOnVoxtrel", { workListId, ...asked, ...question });
  };
  // At the limit of 20,000 signs, 180,000 characters are sent. Were the encoded form counted, this
  // would be refused.
  expect((await ask(maxLength.writing)).responseCode).toBe(100);
  // One sign more. The limit also comes as a number beside its key, apart from the English
  // sentence.
  expect(await ask(maxLength.writing + 1)).toMatchObject({
    responseCode: 400,
    responseMessage: "This text is too long: up to 20000 characters fit.",
    messageKey: "text_tooLong",
    messageValues: { count: 20_000 },
  });
});

test("a text and a list without a limit of their own have the usual one", async () => {
  // Returns the message key alone, as the tests below ask why a body was refused.
  const post = async (name: string, payload: object) => {
    const url = endpoints.find((one) => one.name === name)?.url;
    const answer = await service.app.inject({
      method: "POST",
      url,
      payload,
      headers: { cookie: admin.cookie },
    });
    return answer.json().messageKey;
  };
  const search = { ...asked, id: -1, sourceType: "POI_TWITTER", searchedTopic: "", startPage: 1, endPage: 9 };
  // Far below the 20,000 that a reply may have, so the refusal comes from the limit for other
  // texts.
  const advancedSearchWord = "a".repeat(501);
  expect(await post("getSearchResult", { ...search, advancedSearchWord })).toBe("text_tooLong");
  const report = { reportXMLName: "a", reportOutputFileName: "", webServiceURL: "", exportType: "H" };
  const paging = { isOnePagePerSheet: "", applyPagination: "", startPageIndex: 1, endPageIndex: 1 };
  // The entries are one character long, which leaves their number as the reason for the refusal.
  const excelSheetNames = Array(1001).fill("a");
  const lists = { keyValuePairs: [], excelSheetNames };
  expect(await post("getReportData", { ...report, ...paging, reportNumber: 1, clientId: 11, ...lists })).toBe(
    "refusal_tooMany",
  );
});

test("a longer response from earlier times can be edited in its other fields, and comes back unchanged", async () => {
  const concernId = await addConcern(service.db, { status: "Pending" });
  // 13 characters, 3000 times: 39,000, nearly twice what may be written now.
  const comment = "All is well. ".repeat(3000);
  const [action] = await service.db
    .select()
    .from(reportAction)
    .where(eq(reportAction.name, "Investigation started"));
  const values = { concernId, actionId: action?.id ?? 0, comment, byId: manager.userId };
  const { id } = single(await service.db.insert(concernResponse).values(values).returning());
  // Changes the action and leaves the comment out, so the old length is no reason to refuse it.
  const edit = {
    voxtrelHirarchyId: id,
    ...asked,
    status: "Pending",
    replyAction: "closeConversation2",
  } as const;
  expect((await manager.call(workList, "updateTeacherResponse", edit)).responseCode).toBe(100);
  const [edited] = await service.db.select().from(concernResponse).where(eq(concernResponse.id, id));
  expect(edited?.comment).toBe(comment);
  // Without a changed action, the unchanged comment would prove nothing: the edit might not have
  // been stored at all.
  expect(edited?.actionId).not.toBe(action?.id);
});

test("a full list takes no more, and its entries can still be renamed", async () => {
  // These alone reach the limit, whatever the list held before. They are inactive, and still
  // count.
  const rows = Array.from({ length: maxEntries }, (_, i) => ({
    clientId: 11,
    name: `Room ${i}`,
    active: false,
  }));
  await service.db.insert(incidentLocation).values(rows);
  const save = (locationId: number, locationText: string, clientLabel = "") =>
    admin.call("restVoxtrelWsUrl", "saveOrUpdateIncidentLocation", {
      locationId,
      locationText,
      clientLabel,
      userId: admin.userId,
      projectId: -1,
      clientId: 11,
    });
  // Id 0 asks for a new entry, which is what a full list refuses.
  expect(await save(0, "Cellar")).toMatchObject({ responseCode: 400, messageKey: "refusal_listFull" });
  const [unused] = await service.db
    .select()
    .from(incidentLocation)
    .where(eq(incidentLocation.name, "Room 7"));
  // The id of an existing entry adds no row, so the limit does not apply. Had "Room 7" not been
  // found, id 0 would be refused and the test would fail.
  expect((await save(unused?.id ?? 0, "Room 7", "0~1~Cellar")).responseCode).toBe(100);
});
