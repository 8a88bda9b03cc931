import { requestContext } from "../../../common/signed-in/user";

export const recordLimit = 10;

/** An empty criterion does not restrict. Without a project it is the session's. */
export const noSearch = {
  word: "",
  firstName: "",
  lastName: "",
  gender: "",
  classText: "",
  grades: [] as string[],
  projectId: "",
  createdOn: "",
};
export type Search = typeof noSearch;

/** The company that the list shows. */
export const companyOf = ({ projectId }: Search) => projectId || requestContext().projectId;

/** The body of `getPois` for a page, counted from 1. */
export function listBody(search: Search, page: number, showsInactive: boolean) {
  const { userId, clientId, languageId } = requestContext();
  return {
    userId,
    clientId,
    projectId: Number(companyOf(search)),
    fromPageNumber: (page - 1) * recordLimit + 1,
    toPageNumber: page * recordLimit,
    firstName: search.firstName || "-1",
    lastName: search.lastName || "-1",
    gender: search.gender || "-1",
    classText: search.classText || "-1",
    searchWord: search.word ? `%${search.word}%` : "-1",
    orderBy: "LASTNAME",
    languageId,
    grade: search.grades.map((name) => `${name},`).join("") || "-1",
    active: showsInactive ? "-1" : "Y",
    txtCreatedVal: search.createdOn || "-1",
  };
}
