import { read, utils } from "@e965/xlsx";
import type { TSchema } from "@sinclair/typebox";
import { and, eq } from "drizzle-orm";
import type { Subject } from "../../contract/endpoint";
import { mapServicesPath } from "../../contract/map-services";
import { endpointPath, type ServiceRoot } from "../../contract/roots";
import { contracts } from "../../contract/subjects";
import { servedLayers } from "../geo/layers";
import { pageRow } from "../tables/dashboards";
import { plainBody } from "./bad-bodies";
import type { TestService } from "./service";

/** Values by field name that lead requests to one concern, and to figures, files and reports that may hold it. */
export async function valuesFor(
  { db }: TestService,
  userId: number,
  concernId: number | undefined,
  word: string,
) {
  const [panel] = await db
    .select()
    .from(pageRow)
    .where(and(eq(pageRow.pageName, "Thrumwell"), eq(pageRow.procedureName, "byCategory")))
    .orderBy(pageRow.id);
  const dates = { fromDate: "01/01/2020", toDate: "12/31/2099" };
  const values = { pProjectId: 21, pFromDate: dates.fromDate, pToDate: dates.toDate };
  return {
    userId,
    clientId: 11,
    projectId: 21,
    languageId: 1,
    ...dates,
    voxtrelId: concernId,
    workListId: concernId,
    fromPageNumber: 1,
    toPageNumber: 900,
    searchText: word,
    simpleSearchTerm: word,
    reporterName: "",
    voxtrelComment: "",
    categoryId: -1,
    incidentLocationId: -1,
    projectGroupId: panel?.projectGroupId,
    procedureName: "byCategory",
    titleValue: panel?.titleValue,
    text: "-1",
    parameter3: "-1",
    parameter4: "-1",
    parameter5: "-1",
    parameter8: 1,
    reportXMLName: "rpt_ConcernList.jrxml",
    keyValuePairs: Object.entries(values).map(([stringKey, objectValue]) => ({ stringKey, objectValue })),
  };
}

interface Road {
  name: string;
  url: string;
  bodies: unknown[];
}

/**
 * Each choice in three bodies: fields that are not known hold 1, the concern's id, or that id in those that are named as ids.
 * Else a page number as high would hide what the id leads to.
 */
function bodiesOf(request: TSchema, known: Record<string, unknown>) {
  const { voxtrelId } = known;
  const inIdsAlone = (name: string, value: unknown) =>
    value === voxtrelId && !/id$/i.test(name) ? 1 : value;
  return [0, 1, 2, 3].flatMap((choice) => {
    const all = plainBody(request, known, choice, Number(voxtrelId));
    return [plainBody(request, known, choice), all, JSON.parse(JSON.stringify(all, inIdsAlone))];
  });
}

const endpointRoads = (known: Record<string, unknown>) =>
  Object.values<Subject>(contracts).flatMap((subject) =>
    Object.entries(subject).flatMap(([root, named]) =>
      Object.entries(named).map(([name, { request }]): Road => {
        const bodies = bodiesOf(request, known).map((body) =>
          // Not a field's value, but a whole list.
          "keyValuePairs" in Object(body) ? { ...body, keyValuePairs: known.keyValuePairs } : body,
        );
        return { name, url: endpointPath(root as ServiceRoot, name), bodies };
      }),
    ),
  );
const layerRoads = () =>
  [...servedLayers.keys()].map((path) => ({
    name: path,
    url: `/${mapServicesPath}${path}/query`,
    bodies: [{}],
  }));

/** Leaves out what is random or the time of day. */
const comparable = (text: string) => {
  const keys = new Map<string, string>();
  return (
    text
      .replace(/\b[0-9a-f]{8}[0-9a-f-]{2,}\b/g, (key) => {
        keys.set(key, keys.get(key) ?? `key ${keys.size}`);
        return keys.get(key) ?? "";
      })
      .replace(/\d{1,2}:\d\d[\d:.]*Z?( [AP]M)?/g, "")
      // The minute by which a concern finds its place in a list.
      .replace(/("place":"\d+)\.\d+/g, "$1")
      // The second in which a PDF was made, and the id made of it.
      .replace(/\(D:\d{14}Z\)/g, "")
      .replace(/^\/ID .*$/gm, "")
  );
};

/** What an address answers, with the content of the files that the answer names. */
async function answerOf(
  app: TestService["app"],
  cookie: string,
  url: string,
  body?: unknown,
): Promise<string> {
  const sent = { method: "POST", payload: JSON.stringify(body) } as const;
  // As inner pages send it: without the token some endpoints would answer a stranger.
  const headers = { cookie, authorization: "Bearer  null", "content-type": "application/json" };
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

/** The roads on which two services give the same person different answers. */
export async function differingRoads(services: TestService[], loginName: string, roads: Road[]) {
  const found = [];
  for (const { name, url, bodies } of roads) {
    // Anew for each road: one of them may have ended the session.
    const people = await Promise.all(services.map((service) => service.as(loginName)));
    for (const body of new Map(bodies.map((one) => [JSON.stringify(one), one])).values()) {
      const isSame = async () => {
        const asked = services.map(({ app }, i) => answerOf(app, people[i]?.cookie ?? "", url, body));
        const [one, other] = await Promise.all(asked);
        return one === other;
      };
      // Once more, since a file may hold the minute in which it was made.
      if ((await isSame()) || (await isSame())) continue;
      found.push(name);
      break;
    }
  }
  return found;
}

/** Endpoints, files that their answers name, and map layers: a new one is walked without being named here. */
export const allRoads = (known: Record<string, unknown>) => [...endpointRoads(known), ...layerRoads()];
