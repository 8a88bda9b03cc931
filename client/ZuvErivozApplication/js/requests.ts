import type { RequestOf } from "../../../contract/endpoint";
import type { MapOperations } from "../../../contract/geo";
import {
  type Attributes,
  layerPath,
  type MapFeature,
  mapServicesPath,
  type QueryAnswer,
} from "../../../contract/map-services";
import { showDialog } from "../../common/screen/dialogs";
import type { Option } from "../../parts/form/options";
import type { GeoPageContext } from "./page-context";
import { centred, type ViewSpec } from "./view";
import { literal } from "./where";

let shownAlerts: Promise<unknown> = Promise.resolve();

/** One after the other. */
export function showAlert(message: string) {
  shownAlerts = shownAlerts.then(() => showDialog({ id: "mapAlert", message }));
  return shownAlerts;
}

export async function fetchJson<Answer>(url: string, init: RequestInit): Promise<Answer> {
  const response = await fetch(url, init);
  if (!response.ok) throw new Error(response.statusText);
  const answer = await response.json();
  // Of these services only a refusal carries a code.
  if (answer.responseCode) throw new Error(answer.responseMessage);
  return answer;
}

export function reportFailure(request: string, error: unknown) {
  const kind = error instanceof SyntaxError ? "parsererror" : "error";
  // The browser's own words for a request that got no answer.
  const reason = error instanceof TypeError ? "" : (error as Error).message;
  void showAlert("error trapped in error: function(msg, url, line)");
  void showAlert(`msg = ${request}, url = ${kind}, line = ${reason}`);
}

export type Operation = keyof MapOperations;
export type Body<Name extends Operation> = RequestOf<MapOperations[Name]>;

/** Stands for the list that an answer lacks, which some pages tell from an empty one. */
export const absentList: Attributes[] = [];

/** The list of an operation of `GeoMapConfiguration`; nothing after a failure, which it reports, or when overtaken. */
export async function askMapConfiguration<Name extends Operation>(
  root: string,
  operation: Name,
  body: Body<Name>,
  signal?: AbortSignal,
): Promise<Attributes[] | undefined> {
  try {
    const init = {
      method: "POST",
      headers: { "Content-Type": "json; charset=utf-8;" },
      body: JSON.stringify(body),
      signal,
    };
    const answer = await fetchJson<object>(`${root}GeoMapConfiguration/${operation}`, init);
    return signal?.aborted ? undefined : (Object.values(answer).find(Array.isArray) ?? absentList);
  } catch (error) {
    if (!signal?.aborted) reportFailure(operation, error);
  }
}

export const toOption = (value: unknown, label = value): Option => ({
  value: String(value),
  label: String(label),
});

export const optionsOf = (items: Attributes[], field: string) => items.map((item) => toOption(item[field]));

const listRequests = new Map<string, AbortController>();

interface ListOptions {
  field: string;
  /** The value of the entry "All", where the list has one. */
  all?: "All" | "-1";
  /** Otherwise an answer without its list leaves "All" alone, and gives nothing to go on with. */
  ifAbsent?: "countAsEmpty" | "addNothing";
}

/** Empties a list and asks for its entries. An earlier request for the same list is dropped. */
export async function loadList<Name extends Operation>(
  page: GeoPageContext,
  id: string,
  operation: Name,
  body: Omit<Body<Name>, "projectId">,
  { field, all, ifAbsent }: ListOptions,
): Promise<string[] | undefined> {
  const request = new AbortController();
  listRequests.get(id)?.abort();
  listRequests.set(id, request);
  page.fillList(id, []);
  const whole = { projectId: page.ProjectId, ...body } as Body<Name>;
  const items = await askMapConfiguration(page.webserviceUrl, operation, whole, request.signal);
  const isAbsent = items === absentList && ifAbsent !== "countAsEmpty";
  if (!items || (isAbsent && ifAbsent === "addNothing")) return undefined;
  const options = optionsOf(items, field);
  page.fillList(id, all ? [toOption(all, "All"), ...options] : options);
  return isAbsent ? undefined : options.map(({ value }) => value);
}

export interface Query {
  where: string;
  outFields?: string[];
  time?: number[];
  signal?: AbortSignal;
}

/** The features of a layer of the map server. Its failures are not reported: they give nothing. */
export async function queryLayer(
  { rootUrl }: GeoPageContext,
  path: string,
  { where, outFields = ["*"], time, signal }: Query,
): Promise<MapFeature[] | undefined> {
  const body = new URLSearchParams({
    where,
    outFields: outFields.join(),
    f: "geojson",
    ...(time && { time: time.join() }),
  });
  const url = `${rootUrl}${mapServicesPath}${path}/query`;
  const answer = await fetchJson<QueryAnswer>(url, { method: "POST", body, signal }).catch(() => undefined);
  return answer && "features" in answer && !signal?.aborted ? answer.features : undefined;
}

/** Centred on the page's country; nothing where the map server knows none of that name. */
export async function countryView(page: GeoPageContext, zoom: number): Promise<ViewSpec | undefined> {
  const found = await queryLayer(page, layerPath("countries"), {
    where: `NAME= ${literal(page.country_name)}`,
  });
  const country = found?.at(-1)?.properties;
  return country && centred(Number(country.LON), Number(country.LAT), zoom);
}
