/*
 * Takes one anonymous concern through its whole life on a started test service: it is inserted,
 * listed as New, found by a search, closed with a response and read back. Each step builds on the
 * one before, and the count of one New concern holds only if the service starts without others.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { concern } from "../tables/concerns";
import { category, incidentLocation } from "../tables/lookups";
import { startTestService, type TestService } from "../testing/service";

let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());

test("a concern goes from New to Closed", async () => {
  const [[kind], [place]] = await Promise.all([
    service.db.select().from(category).limit(1),
    service.db.select().from(incidentLocation).limit(1),
  ]);
  const [row] = await service.db
    .insert(concern)
    .values({
      clientId: 11,
      projectId: 21,
      reporterId: 101,
      anonymous: true,
      categoryId: kind?.id ?? 0,
      locationId: place?.id ?? 0,
      text: "100% of it",
      languageId: 1,
    })
    .returning();
  const manager = await service.as("manager");
  const asker = { projectId: "-1", userId: manager.userId, clientId: 11, languageId: 1 };
  const range = { fromPageNumber: "1", toPageNumber: "10" };
  const list = await manager.call("restVoxtrelWorkListWsUrl", "loadTeacherWorkList", {
    ...asker,
    ...range,
    status: "New",
    categoryType: "-1",
    regType: "I",
  });
  // An array in toMatchObject must agree in length too, so this also says that nothing else is
  // listed.
  expect(list.students).toMatchObject([{ voxtrelId: row?.id, studentFullName: "Anonymous" }]);
  expect(list).toMatchObject({ responseCode: 100, inboxCount: 1, closedCount: 0 });
  // The term is part of "100% of it". Its percent sign begins no valid encoding and must be
  // searched as it stands.
  const found = await manager.call("restVoxtrelWorkListWsUrl", "getWorklistSearch", {
    ...asker,
    ...range,
    simpleSearchTerm: "0%",
    categoryId: null,
  });
  expect(found.searchedComments).toHaveLength(1);
  // Comments travel percent-encoded; the last expectation wants the decoded "Döne" back.
  const reply = { workListId: row?.id.toString() ?? "", ...asker, replyComment: "D%C3%B6ne" };
  const closing = await manager.call("restVoxtrelWorkListWsUrl", "saveTeacherReplyOnVoxtrel", {
    ...reply,
    status: "Closed",
    replyAction: "closeConversation2",
  });
  expect(closing.responseCode).toBe(100);
  const { students } = await manager.call("restVoxtrelWorkListWsUrl", "loadTeacherResponses", {
    workListId: row?.id ?? 0,
    ...asker,
    ...range,
    status: "Closed",
  });
  expect(students).toMatchObject([
    { replyComment: "Döne", replyKey: "closeConversation2", id: 1, teacherFullName: "Helen Brandt" },
  ]);
});
