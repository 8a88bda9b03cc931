/*
 * Loads the lookup lists and the choices for their dialogs. Each list has its own operation and
 * its own name for the rows in the answer, and useEntries turns them into one query of entries, so
 * that the pages need not know the difference. Faults of the list query stay in that query for the
 * page, while those of the dialog choices are shown in a dialog by showFault.
 */
import type { Envelope } from "../../../contract/endpoint";
import { asOperation, timedOut } from "../../common/request/answer-texts";
import { type Query, useService } from "../../common/request/use-service";
import { contextWithLanguage } from "../../common/signed-in/user";
import type { Entry, Kind, Page } from "./kinds";
import { showError, trackIn } from "./messages";

const root = "restVoxtrelWsUrl";

/** The drop-downs of the dialogs have no place of their own for a fault. */
function showFault(answer?: Envelope) {
  // No answer at all counts as a timeout. Codes 100, 200 and 401 stay silent here, and a missing
  // code becomes NaN, which is not among them, so it is shown.
  if (!answer) void showError(timedOut);
  else if (![100, 200, 401].includes(Number(answer.responseCode))) void showError(answer.responseMessage);
}

/**
 * Data that has not arrived stays undefined, so the callback never sees it; the other query fields
 * pass through as they are.
 */
const withRows = <Data>(query: Query<Data>, rows: (data: Data) => Entry[]): Query<Entry[]> => ({
  ...query,
  data: query.data && rows(query.data),
});

/** The entries of the list in view. The other lists are not asked for. */
export function useEntries(kind: Kind, page: Page): Query<Entry[]> {
  const { clientId, languageId } = contextWithLanguage();
  // Hooks must run in the same order on every render, so all four services are called and the
  // unwanted three get undefined instead of a body.
  const body = (wanted: Kind) => (kind === wanted ? { clientId, languageId } : undefined);
  const onSettled = trackIn(page, kind, "Load");
  const named = (operation: string) => ({ onSettled, ...asOperation(operation) });
  const categories = useService(root, "loadAdminCategoryList", body("category"), { onSettled });
  const locations = useService(
    root,
    "loadAdminIncidentLocationList",
    body("location"),
    named("loadIncidentLocationList"),
  );
  const actions = useService(
    root,
    "loadAdminReportsActionsList",
    body("action"),
    named("loadReportsActionsList"),
  );
  const departments = useService(root, "loadDepartmentList", body("department"), named("loadDepartment"));
  return {
    category: withRows(categories, (answer) => answer.categoryList),
    location: withRows(locations, (answer) => answer.incidentLocations),
    action: withRows(actions, (answer) =>
      answer.teacherResponseActions.map((row) => ({ ...row, id: row.labelId, aliasName: row.aliaseName })),
    ),
    department: withRows(departments, (answer) => answer.departments),
  }[kind];
}

export const useLanguages = () =>
  useService("restAdminWsUrl", "languageForVoxtrel", {}, { anonymous: true, onSettled: showFault }).data
    ?.languageList ?? [];

export function useUserTypes(kind: Kind) {
  const context = contextWithLanguage();
  // Only categories have user types; other kinds send no body and end up with an empty list.
  const body = kind === "category" ? { ...context, languageId: ` ${context.languageId}` } : undefined;
  return (
    useService("restConfigurationWsUrl", "getGrade", body, { onSettled: showFault }).data?.poiLists ?? []
  );
}
