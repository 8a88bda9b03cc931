import { useEffect } from "react";
import type { Envelope } from "../../../contract/endpoint";
import { asOperation, timedOut } from "../../common/request/answer-texts";
import { type Query, useService } from "../../common/request/use-service";
import { dialogBoxErrorDisplayLoginCommon } from "../../common/screen/dialogs";
import { contextWithLanguage } from "../../common/signed-in/user";
import { session } from "../../common/stores";
import type { Entry, Kind, Page } from "./kinds";
import { showError, trackIn } from "./messages";

const root = "restVoxtrelWsUrl";

/** The drop-downs of the dialogs have no place of their own for a refusal. */
function showRefusal(answer?: Envelope) {
  if (answer && ![100, 200, 401].includes(Number(answer.responseCode)))
    void showError(answer.responseMessage);
}

const leaveWithout = (answer?: Envelope) => answer || dialogBoxErrorDisplayLoginCommon(timedOut, "leave");

const withRows = <Data>(query: Query<Data>, rows: (data: Data) => Entry[]): Query<Entry[]> => ({
  ...query,
  data: query.data && rows(query.data),
});

/** The entries of the list in view. The other lists are not asked for. */
export function useEntries(kind: Kind, page: Page): Query<Entry[]> {
  const { clientId, languageId } = contextWithLanguage();
  const body = (wanted: Kind) => (kind === wanted ? { clientId, languageId } : undefined);
  const onSettled = trackIn(page, kind, "Load");
  const named = (operation: string) => ({ onSettled, ...asOperation(operation) });
  const categories = useService(root, "loadAdminCategoryList", body("category"), {
    onSettled(answer?: Envelope) {
      onSettled(answer);
      leaveWithout(answer);
    },
  });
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

export function useLanguages() {
  const onSettled = (answer?: Envelope) => (answer ? showRefusal(answer) : showError(timedOut));
  return (
    useService("restAdminWsUrl", "languageForVoxtrel", {}, { anonymous: true, onSettled }).data
      ?.languageList ?? []
  );
}

export function useUserTypes(kind: Kind, page: Page) {
  const context = contextWithLanguage();
  const body = kind === "category" ? { ...context, languageId: ` ${context.languageId}` } : undefined;
  const onSettled = (answer?: Envelope) => (answer ? showRefusal(answer) : leaveWithout());
  const userTypes = useService("restConfigurationWsUrl", "getGrade", body, { onSettled }).data?.poiLists;
  useEffect(() => {
    if (page.isMain && userTypes)
      session.write(
        "arrUserType",
        userTypes.map(({ key, value }) => ({ [key]: value })),
      );
  }, [page.isMain, userTypes]);
  return userTypes ?? [];
}
