import { eq } from "drizzle-orm";
import { afterAll, beforeAll, expect, test } from "vitest";
import { single } from "../core/database";
import { account } from "../tables/people";
import { modelAssignment } from "../tables/rules";
import { plainBody } from "../testing/bad-bodies";
import { addConcern } from "../testing/concerns";
import { endpoints } from "../testing/endpoints";
import {
  acceptedBy,
  acceptedPerson,
  acceptedValues,
  addSharedIds,
  mark,
  markNames,
  ownSharedId,
  rowsBelongingTo,
  sharedId,
} from "../testing/organisations";
import { grantAllMenus } from "../testing/people";
import { startTestService, type TestService } from "../testing/service";
import { ALL } from "./scope";

/** What pages send for an entry that is to be added. */
const newId = 0;

let service: TestService;
let first: typeof account.$inferSelect;
let voxtrelId: number;
beforeAll(async () => {
  service = await startTestService();
  first = await accountOf("admin");
  voxtrelId = await addConcern(service.db, { by: "reporter" });
  await addSharedIds(service.db, first.clientId);
  await addSharedIds(service.db, (await accountOf("admin.k")).clientId, ownSharedId);
  // A pair stands there once: this one is still to be had.
  await service.db.delete(modelAssignment).where(eq(modelAssignment.id, ownSharedId));
  await markNames(service.db, first.clientId);
});
afterAll(() => service.close());

async function accountOf(loginName: string) {
  return single(await service.db.select().from(account).where(eq(account.loginName, loginName)));
}

async function rowsOf(table: string, id: number) {
  const rows = await rowsBelongingTo(service.db, table, id);
  return (
    rows
      // Triggers maintain this one.
      .filter((one) => one.table !== "concern_tally")
      // A row that was changed and changed back has moved.
      .map(({ table, row, ctid }) => `${table} ${ctid} ${JSON.stringify(row)}`)
  );
}

const lacking = (rows: Iterable<string>, others: Iterable<string>) => {
  const known = new Set(others);
  return [...rows].filter((row) => !known.has(row));
};

type Claims = Record<string, unknown>;

function bodiesOf({ name, request }: (typeof endpoints)[number], claims: Claims[], others: number[]) {
  const bodies = claims.flatMap((claimed, i) =>
    others.map((otherwise) => {
      const accepted = {
        ...acceptedValues,
        ...(otherwise !== ALL && { ...acceptedPerson, ...acceptedBy[name] }),
      };
      const body = plainBody(request, { ...accepted, languageId: 1, ...claimed }, i, otherwise);
      // Without what a form has loaded, all that it sends counts as changed.
      return JSON.stringify(body, (key, value) => (key === "loaded" ? undefined : value));
    }),
  );
  return new Set(bodies.flatMap((body) => (body.includes(String(ownSharedId)) ? oneForeign(body) : [body])));
}

/** Of a body with own ids, those in which one is foreign: the refusal of one would hide what another reaches. */
function oneForeign(body: string) {
  const own = new RegExp(`"\\w*id\\w*":"?${ownSharedId}`, "gi");
  return [...new Set(body.match(own))].map((field) =>
    body.replaceAll(field, field.replace(String(ownSharedId), String(sharedId))),
  );
}

/**
 * Calls every endpoint with ids that exist in the first organisation. Gives those that showed one of its names, and
 * those that never succeeded.
 */
async function walk(
  loginName: string,
  claims: Claims[],
  others = [ALL, sharedId, newId],
  prepare: () => PromiseLike<unknown> = async () => {},
) {
  const shown = new Set<string>();
  const refused = new Set(endpoints);
  for (const endpoint of endpoints) {
    await prepare();
    // Anew for each: one of them ends the session.
    const { cookie } = await service.as(loginName);
    for (const payload of bodiesOf(endpoint, claims, others)) {
      const headers = { cookie, authorization: "Bearer  null", "content-type": "application/json" };
      const answer = await service.app.inject({ method: "POST", url: endpoint.url, payload, headers });
      if (answer.body.includes(mark)) shown.add(endpoint.url);
      if (/"responseCode":100\b/.test(answer.body)) refused.delete(endpoint);
    }
  }
  return { shown: [...shown], refused: [...refused] };
}

test.each(["manager.k", "admin.k"])(
  "no endpoint lets %s see or change a row of another organisation",
  async (loginName) => {
    const caller = await accountOf(loginName);
    // Rights alone would hide a list without a scope from most people.
    await grantAllMenus(service.db, caller.id);
    const before = await rowsOf("client", first.clientId);
    // One foreign claim at a time: the refusal of one would hide what another reaches.
    const own = { userId: caller.id, clientId: caller.clientId, projectId: caller.projectId, voxtrelId };
    const foreign = await walk(loginName, [
      own,
      { ...own, userId: first.id },
      { ...own, clientId: first.clientId, projectId: first.projectId },
      { ...own, projectId: first.projectId },
      { ...own, clientId: -1, projectId: -1 },
    ]);
    const mixed = await walk(loginName, [own], [ownSharedId]);
    const after = await rowsOf("client", first.clientId);
    expect
      .soft(
        [...foreign.shown, ...mixed.shown],
        "Limit these queries to the caller's client, by requests/scope.ts.",
      )
      .toEqual([]);
    expect.soft(lacking(before, after), "Limit what changes these rows, by requests/scope.ts.").toEqual([]);
    expect.soft(lacking(after, before), "Limit what adds these rows, by requests/scope.ts.").toEqual([]);
  },
  300_000,
);

test("without a page's right nobody changes what that page keeps", async () => {
  const { id: userId, clientId, projectId } = await accountOf("reporter");
  const others = async () => {
    const own = await rowsOf("account", userId);
    return lacking(await rowsOf("client", clientId), own);
  };
  const before = await others();
  await walk("reporter", [
    { userId, clientId, projectId },
    { userId, clientId: -1, projectId: -1 },
  ]);
  const after = await others();
  const advice =
    "Let only the pages that show them change these rows: in contract/, { pages: [...] } as the endpoint's access.";
  expect.soft(lacking(before, after), advice).toEqual([]);
  // Whoever comes first to a new group of projects gives it the usual rows of a dashboard.
  const added = lacking(after, before).filter((row) => !row.startsWith("page_row"));
  expect.soft(added, advice).toEqual([]);
});

const isRead = (name: string) =>
  /^(GeoMap|get(?!MultuUserChange)|load|is|check|validate|download|export|graphData|sumOf|translate)/.test(
    name,
  );

/** They take more than plain values. */
const triedElsewhere = [
  // They name nobody but the caller.
  ...["sendOTPByType", "multifactorAuthenticate", "saveUserQueAnswers", "changeAcPwd", "updateUserDetails"],
  "saveSurveyAnswers",
  // Who may see a concern has tests of its own in concerns/ and case-inbox/.
  ...["savePoiComment", "saveStudentReplyOnVoxtrel", "escalateIncidentReport"],
  ...["saveTeacherReplyOnVoxtrel", "updateTeacherResponse"],
  // They read a file and name a client or a project.
  ...["categoryBulkUpload", "locationBulkUpload", "reportActionBulkUpload", "departmentBulkUpload"],
  ...["importBulkUser", "sftpBulkUpload", "importDataWithDts"],
  // The operator's, but for an administrator's new project: see clients/clients.test.ts.
  ...["saveClientProject", "saveInviteCodeClientProject", "setClientActivation"],
  // As for text messages, whose option has the shared id.
  ...["saveIvrOptionForEvent", "deleteIvrOptionForEvent"],
  // As updateConfigPageTitlesList, for a chart.
  "insertUpdateUserConfigPageTitles",
  // They need customers who can be reached.
  ...["sendNotificationsToAllPOIs", "insertTopicsBySourceType"],
];

test("every write succeeds on own rows, so that nothing but its scope refuses another organisation's", async () => {
  const { id: userId, clientId, projectId } = first;
  await grantAllMenus(service.db, userId);
  const own = { userId, clientId, projectId, voxtrelId };
  // Some of them deactivate the person to whom others write.
  const activate = () =>
    service.db.update(account).set({ active: true }).where(eq(account.clientId, clientId));
  const { refused } = await walk("admin", [own, { ...own, userId: sharedId }], [sharedId], activate);
  const writes = refused.filter(({ access, name }) => access !== "public" && !isRead(name));
  expect(
    writes.map(({ name }) => name).filter((name) => !triedElsewhere.includes(name)),
    "Give these the values that they need, in acceptedBy of testing/organisations.ts.",
  ).toEqual([]);
});
