import { read, utils } from "@e965/xlsx";
import { and, eq, inArray, sql } from "drizzle-orm";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { Subject } from "../../contract/endpoint";
import { layerPath, mapServicesPath } from "../../contract/map-services";
import { endpointPath, type ServiceRoot } from "../../contract/roots";
import { contracts } from "../../contract/subjects";
import { servedLayers } from "../geo/layers";
import { concern } from "../tables/concerns";
import { pageRow } from "../tables/dashboards";
import { attachment } from "../tables/files";
import { accountMenu, menuEntry } from "../tables/menus";
import { account } from "../tables/people";
import { plainBody } from "../testing/bad-bodies";
import { addConcern } from "../testing/concerns";
import { startTestService, type TestService } from "../testing/service";

const storedName = "1_complaint_1.pdf";
const statuses = Array.from({ length: 30 }, (_, i) => (["Pending", "Closed", "Junk", "New"] as const)[i % 4]);
const lead = "stakeholder.lead";

/** Employees' complaints, one in each status, with all that a road could show of them. */
async function addComplaints({ db }: TestService) {
  const file = { storedName, originalName: "x", contentType: "application/pdf", size: 1 };
  const [{ id: attachmentId } = { id: 0 }] = await db.insert(attachment).values(file).returning();
  const more = { text: "quagmire", anonymous: false, attachmentId, latitude: "51.5", longitude: "-0.1" };
  const ids = [];
  for (const status of statuses) ids.push(await addConcern(db, { ...more, status }));
  return ids;
}

let services: TestService[];
let known: Record<string, unknown>;
beforeAll(async () => {
  services = await Promise.all([startTestService(), startTestService()]);
  for (const [i, service] of services.entries()) {
    const { db } = service;
    const ids = await addComplaints(service);
    // The first service never had them; only their numbers are used up.
    if (i === 0) await db.delete(concern).where(inArray(concern.id, ids));
    const { userId } = await service.as(lead);
    await db.execute(sql`
      insert into ${accountMenu} (account_id, menu_id, granted) select ${userId}, id, true from ${menuEntry}
      on conflict (account_id, menu_id) do update set granted = true`);
    const [panel] = await db
      .select()
      .from(pageRow)
      .where(and(eq(pageRow.pageName, "Thrumwell"), eq(pageRow.procedureName, "byCategory")))
      .orderBy(pageRow.id);
    const dates = { fromDate: "01/01/2020", toDate: "12/31/2099" };
    const values = { pProjectId: 21, pFromDate: dates.fromDate, pToDate: dates.toDate };
    known = {
      ...{ userId, clientId: 11, projectId: 21, languageId: 1, ...dates },
      ...{ voxtrelId: ids.at(-1), workListId: ids.at(-1) },
      ...{ fromPageNumber: 1, toPageNumber: 900, searchText: "quagmire", simpleSearchTerm: "quagmire" },
      ...{ reporterName: "", voxtrelComment: "", categoryId: -1, incidentLocationId: -1 },
      ...{
        projectGroupId: panel?.projectGroupId,
        procedureName: "byCategory",
        titleValue: panel?.titleValue,
      },
      ...{ text: "-1", parameter3: "-1", parameter4: "-1", parameter5: "-1", parameter8: 1 },
      reportXMLName: "rpt_ConcernList.jrxml",
      keyValuePairs: Object.entries(values).map(([stringKey, objectValue]) => ({ stringKey, objectValue })),
    };
  }
});
afterAll(() => Promise.all(services.map((service) => service.close())));

interface Road {
  name: string;
  url: string;
  bodies: unknown[];
}

const endpoints = () =>
  Object.values<Subject>(contracts).flatMap((subject) =>
    Object.entries(subject).flatMap(([root, named]) =>
      Object.entries(named).map(([name, { request }]): Road => {
        const bodies = [0, 1, 2, 3].map((choice) => {
          const body = plainBody(request, known, choice);
          // Not a field's value, but a whole list.
          return "keyValuePairs" in Object(body) ? { ...body, keyValuePairs: known.keyValuePairs } : body;
        });
        return { name, url: endpointPath(root as ServiceRoot, name), bodies };
      }),
    ),
  );
const layers = () =>
  [...servedLayers.keys()].map((path) => ({
    name: path,
    url: `/${mapServicesPath}${path}/query`,
    bodies: [{}],
  }));

/** Leaves out what is random or the time of day. */
const comparable = (text: string) =>
  text
    .replace(/\b[0-9a-f]{8}[0-9a-f-]{2,}\b/g, "")
    .replace(/\d{1,2}:\d\d[\d:.]*Z?( [AP]M)?/g, "")
    .replace(/^\/(CreationDate|ID) .*$/gm, "");

/** What an address answers, with the content of the files that the answer names. */
async function answerOf(
  app: TestService["app"],
  cookie: string,
  url: string,
  body?: unknown,
): Promise<string> {
  const sent = { method: "POST", payload: JSON.stringify(body) } as const;
  const headers = { cookie, "content-type": "application/json" };
  const answer = await app.inject({ url, headers, ...(body === undefined ? {} : sent) });
  const isWorkbook = answer.rawPayload.subarray(0, 2).toString() === "PK";
  const content = isWorkbook
    ? utils.sheet_to_csv(read(answer.rawPayload).Sheets.Data ?? {})
    : `${answer.statusCode} ${answer.body}`;
  if (body === undefined) return comparable(content);
  const files = new Set(content.match(/http:\/\/127\.0\.0\.1:8080\/resources\/[^"\\ ]+/g));
  const contents = [comparable(content)];
  for (const file of files) contents.push(await answerOf(app, cookie, new URL(file).pathname));
  return contents.join("\n");
}

/** The roads on which the two services give the same person different answers. */
async function differing(roads: Road[]) {
  const found = [];
  for (const { name, url, bodies } of roads) {
    // Anew for each road: one of them may have ended the session.
    const people = await Promise.all(services.map((service) => service.as(lead)));
    for (const body of new Map(bodies.map((one) => [JSON.stringify(one), one])).values()) {
      const asked = services.map(({ app }, i) => answerOf(app, people[i]?.cookie ?? "", url, body));
      const [without, having] = await Promise.all(asked);
      if (without === having) continue;
      found.push(name);
      break;
    }
  }
  return found;
}

/** Endpoints, files that their answers name, and map layers: a new one is walked without being named here. */
const allRoads = () => [...endpoints(), ...layers()];

test("no road tells a stakeholder who answers others of a complaint", async () => {
  expect(await differing(allRoads())).toEqual([]);
}, 300_000);

test("each of these roads would tell it, were the same person no stakeholder", async () => {
  for (const { db } of services)
    await db.update(account).set({ isStakeholder: false }).where(eq(account.loginName, lead));
  const telling = [
    "loadVoxtrelDetailsByVoxtrelId",
    "loadTeacherWorkList",
    "getWorklistSearch",
    "loadTeacherResponses",
    "saveTeacherReplyOnVoxtrel",
    "loadUserProjects",
    "loadBqThrumwellGraphs",
    "loadWordCloud",
    "graphDataExport",
    "getReportData",
    layerPath("concerns"),
  ];
  const roads = allRoads().filter(({ name }) => telling.includes(name));
  expect((await differing(roads)).toSorted()).toEqual(telling.toSorted());
}, 300_000);
