import { accepted, callRestWebService } from "../../common/request";
import { Refused } from "../../common/request/attempts";
import { currentUser } from "../../common/user";
import { projectOptions } from "../../parts/form/options";
import { requestFields } from "./worklist";

export interface Choice {
  value: string;
  label: string;
}

/** The projects that the manager may choose from; for an administrator, all of the organisation. */
export async function loadProjects(): Promise<Choice[]> {
  const { adminFlag, userId, clientId } = currentUser();
  const answer = await callRestWebService("restAdminWsUrl", "loadUserProjects", {
    userId: adminFlag === "Y" ? -1 : userId,
    clientId,
    projectId: -1,
  });
  const projects = answer.projects ?? [];
  return projectOptions(projects);
}

/** The people who report to the manager, and whose inbox the manager may therefore see. */
export async function loadReportTo(projectId: string, userId: string): Promise<Choice[]> {
  const { clientId } = requestFields();
  const answer = await callRestWebService("restVoxtrelWorkListWsUrl", "loadReportoUserList", {
    projectId,
    userId,
    clientId,
  });
  if (!accepted(answer)) return [];
  return answer.reportToList.map((user) => ({ value: String(user.reportToId), label: user.reportToName }));
}

const asChoices = (entries: { id: number; name: string }[]) =>
  entries.map(({ id, name }) => ({ value: String(id), label: name }));

/** What an advanced search offers to choose from. */
export async function loadSearchLists(projectId: string) {
  const { userId, clientId, languageId } = requestFields();
  const body = { clientId, projectId, languageId, userId };
  const [categories, locations] = await Promise.all([
    callRestWebService("restVoxtrelWsUrl", "loadSearchCategoriesList", body),
    callRestWebService("restVoxtrelWsUrl", "loadSearchIncidentLocationList", body),
  ]);
  if (!accepted(categories)) throw new Refused(categories);
  if (!accepted(locations)) throw new Refused(locations);
  return {
    categories: asChoices(categories.categoryList),
    locations: asChoices(locations.incidentLocations),
  };
}

export interface Action {
  /** Its key, sent back with the response. */
  name: string;
  label: string;
  closes: boolean;
}

export async function loadActions(): Promise<Action[]> {
  const answer = await callRestWebService(
    "restVoxtrelWorkListWsUrl",
    "loadTeacherResponseActions",
    requestFields(),
  );
  if (!accepted(answer)) throw new Refused(answer);
  return answer.teacherResponseActions.map(({ name, aliaseName, isClosed }) => ({
    name,
    label: aliaseName,
    closes: isClosed.toUpperCase() === "Y",
  }));
}
