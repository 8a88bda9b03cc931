/*
 * Loads the lists that the inbox offers to choose from and turns the service's answers into
 * options or actions. Each loader makes its own request and keeps nothing, so a second call asks
 * again. A refused answer to the search lists or the actions is thrown as `Refused`, for the
 * caller to handle.
 */
import { accepted, callRestWebService, Refused } from "../../common/request";
import { unlessDenied } from "../../common/request/attempts";
import { ownProjectsRequest } from "../../common/signed-in/user";
import type { Option } from "../../parts/form/options";
import { projectOptions, toOptions } from "../../parts/form/options";
import { requestFields } from "./worklist";

/** The projects that the manager may choose from; for an administrator, all of the organisation. */
export async function loadProjects(): Promise<Option[]> {
  const answer = await callRestWebService("restAdminWsUrl", "loadUserProjects", ownProjectsRequest());
  return projectOptions(unlessDenied(answer).projects);
}

/** The people who report to the manager, and whose inbox the manager may therefore see. */
export async function loadReportTo(projectId: string, userId: string): Promise<Option[]> {
  // Only the client comes from the shared fields. The user is the one passed in, whose id decides
  // whose list is asked for.
  const { clientId } = requestFields();
  const answer = await callRestWebService("restVoxtrelWorkListWsUrl", "loadReportoUserList", {
    projectId,
    userId,
    clientId,
  });
  return toOptions(unlessDenied(answer).reportToList, (user) => [user.reportToId, user.reportToName]);
}

const namedOptions = (entries?: { id: number; name: string }[]) =>
  toOptions(entries, ({ id, name }) => [id, name]);

/** What an advanced search offers to choose from. */
export async function loadSearchLists(projectId: string) {
  const { userId, clientId, languageId } = requestFields();
  const body = { clientId, projectId, languageId, userId };
  // Neither list depends on the other, so both are requested at once. They succeed or fail
  // together: if one is refused, the other is dropped, and when both are, the categories' refusal
  // is the one thrown.
  const [categories, locations] = await Promise.all([
    callRestWebService("restVoxtrelWsUrl", "loadSearchCategoriesList", body),
    callRestWebService("restVoxtrelWsUrl", "loadSearchIncidentLocationList", body),
  ]);
  if (!accepted(categories)) throw new Refused(categories);
  if (!accepted(locations)) throw new Refused(locations);
  return {
    categories: namedOptions(categories.categoryList),
    locations: namedOptions(locations.incidentLocations),
  };
}

/**
 * The service's action in the inbox's own words: `aliaseName` becomes the label to show, and
 * `name` stays the key.
 */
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
  // The flag comes as text and is compared without regard to case: "Y" and "y" close the case, "N"
  // or an empty text does not.
  return answer.teacherResponseActions.map(({ name, aliaseName, isClosed }) => ({
    name,
    label: aliaseName,
    closes: isClosed.toUpperCase() === "Y",
  }));
}
