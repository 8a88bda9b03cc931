import { isReopened } from "../../../common/navigation/back";
import { callRestWebService } from "../../../common/request";
import { unlessRefused } from "../../../common/request/attempts";
import { contextWithLanguage, currentUser } from "../../../common/signed-in/user";
import { session } from "../../../common/stores";
import { fromIsoDay } from "../../../common/texts/days";
import { type Status, statuses, type WorklistRow } from "../statuses";

/** "Any" and "all", wherever the service asks for a choice. */
export const ALL = "-1";

export interface Criteria {
  reporterName: string;
  categoryId: string;
  incidentLocationId: string;
  words: string;
  /** MM/DD/YYYY */
  fromDate: string;
  toDate: string;
}

export type Search =
  | { kind: "simple"; word: string }
  /** `asked` names its criteria as people read them. */
  | { kind: "advance"; criteria: Criteria; asked: string }
  /** One concern by its number, in whichever company it is. */
  | { kind: "concern"; id: number };

export const simpleSearch = (word: string): Search => ({ kind: "simple", word: word.trim() || ALL });

/** An empty criterion matches everything. */
export const advancedSearch = (typed: Criteria, asked: string): Search => ({
  kind: "advance",
  asked,
  criteria: {
    ...typed,
    reporterName: typed.reporterName || ALL,
    words: typed.words || ALL,
    fromDate: typed.fromDate ? fromIsoDay(typed.fromDate) : "01/01/1900",
    toDate: typed.toDate ? fromIsoDay(typed.toDate) : "12/31/2175",
  },
});

/** What a list shows. Its pages and the steps from case to case ask the same query for other positions. */
export interface Query {
  status: Status;
  /** "-1" for all that the manager may see. */
  projectId: string;
  /** The project that was chosen before a search went on in all of them: the list behind it is narrowed to it again. */
  returnsTo?: string;
  /** Whose inbox: the manager's own, or that of somebody who reports to the manager. */
  userId: string;
  categoryType?: "-1" | "Positive" | "Negative";
  search?: Search;
  /** False where a search lists all its matches at once. */
  pagesSearch: boolean;
}

/** The context of this page's requests, for the session's project and user or for others. */
export function requestFields(other: { projectId?: string; userId?: string } = {}) {
  return { ...contextWithLanguage(), ...other };
}

export type Counts = Record<Status, number>;

export interface Worklist {
  rows: WorklistRow[];
  /** The position of the first, counted from 1. */
  from: number;
  counts: Counts;
}

type CountFields = Partial<Record<(typeof statuses)[Status]["count"], number>>;

function countsOf(answer: CountFields): Counts {
  const count = (status: Status) => Number(answer[statuses[status].count] ?? 0);
  return { New: count("New"), Pending: count("Pending"), Closed: count("Closed"), Junk: count("Junk") };
}

/** Of a search. Only the two free texts of the advanced one travel encoded. */
function searchFields(search: Search) {
  if (search.kind === "simple") return { simpleSearchTerm: search.word };
  if (search.kind === "concern") return { voxtrelId: search.id };
  const { reporterName, categoryId, incidentLocationId, words, fromDate, toDate } = search.criteria;
  return {
    reporterName: encodeURIComponent(reporterName),
    categoryId: Number(categoryId),
    incidentLocationId: Number(incidentLocationId),
    voxtrelComment: encodeURIComponent(words),
    fromDate,
    toDate,
  };
}

/** From which concern the positions of a request are counted, in place of the start of the list. */
interface Beside {
  place: string;
  side: "from" | "behind" | "before";
}

/** First and last position, counted from 1. */
export type Range = [from: number, to: number, beside?: Beside];

/** The neighbour that is so many steps away. */
export function besideRow({ place }: WorklistRow, steps: number, length = 1): Range {
  if (steps < 0) return [-steps - length + 1, -steps, { place, side: "before" }];
  const first = Math.max(1, steps);
  return [first, first + length - 1, { place, side: steps === 0 ? "from" : "behind" }];
}

export async function loadWorklist(
  query: Query,
  [from, to, beside]: Range,
  onLoss?: "silent",
): Promise<Worklist> {
  const { status, projectId, userId, categoryType, search } = query;
  const range = { fromPageNumber: String(from), toPageNumber: String(to), ...beside };
  if (search) {
    const body = {
      ...requestFields({ projectId, userId }),
      ...range,
      ...searchFields(search),
      voxtrelStatus: status,
    };
    const answer = unlessRefused(
      await callRestWebService(
        "restVoxtrelWorkListWsUrl",
        "getWorklistSearch",
        { ...body, categoryType },
        { onLoss },
      ),
    );
    return { rows: answer.searchedComments, from: answer.firstPosition, counts: countsOf(answer) };
  }
  const body = { ...requestFields({ projectId, userId }), status, ...range, categoryType };
  const answer = unlessRefused(
    await callRestWebService(
      "restVoxtrelWorkListWsUrl",
      "loadTeacherWorkList",
      { ...body, regType: currentUser().regType },
      { onLoss },
    ),
  );
  return { rows: answer.students, from: answer.firstPosition, counts: countsOf(answer) };
}

/** Whether this page was left in a search, before a reload or a step back brought it again without one. */
export const wasSearching = () => isReopened() && session.get("inboxSearchViewOn") === "Y";

/** Other screens of this tab find the last search in the session store. */
export function rememberSearch(status: Status, search?: Search) {
  session.set("inboxSearchViewOn", search && search.kind !== "concern" ? "Y" : "N");
  if (search?.kind === "simple") session.set("simpleSearchWord", search.word);
  if (search?.kind !== "advance") return;
  const { reporterName, categoryId, incidentLocationId, words, fromDate, toDate } = search.criteria;
  session.set("selSearchBoxId", status);
  session.set("globReporterName", reporterName);
  session.set("globCategoryName", categoryId);
  session.set("globLocationName", incidentLocationId);
  session.set("globVoxtrelComment", words);
  session.set("globFromDate", fromDate);
  session.set("globToDate", toDate);
}
