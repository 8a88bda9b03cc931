/*
 * Builds the list of recorded responses to one concern, together with the answer, row by row,
 * whether the caller may still change it. loadResponses looks up the concern with the caller
 * first, then asks mayChange once for a test that needs no further query, and applies that test to
 * each row it reads. The version returned is that of the concern, not of a response.
 */
import type { caseInbox } from "../../contract/case-inbox";
import type { RequestOf } from "../../contract/endpoint";
import { concernFor, higherLevel } from "../concerns/shared";
import type { Db } from "../core/database";
import { shownMoment } from "../core/dates";
import type { Caller } from "../requests/caller";
import type { Call } from "../requests/endpoints";
import type { Concern, concernResponse } from "../tables/concerns";
import * as queries from "./queries";

/**
 * A stored row as it is selected. The test that mayChange returns takes its author, last editor
 * and creation time from here.
 */
export type Recorded = typeof concernResponse.$inferSelect;

/**
 * Once a concern is escalated, only the higher level changes what it has answered itself and what its reporter has
 * escalated: whoever is accused must not take back the own words before they are read.
 */
export async function mayChange(db: Db, caller: Caller, concern: Concern) {
  const { escalatedAt } = concern;
  // Without an escalation there is no higher level to protect, so the query for it is skipped.
  if (!escalatedAt) return () => true;
  // Fetched here and not inside the returned test, so that a list of many responses costs one
  // lookup.
  const asked = new Set((await higherLevel(db, concern)).map(({ id }) => id));
  // Whoever edited last counts as the author. With an escalation at 10:00, a response of 09:00 is
  // open to the higher level alone; one of 11:00 is open to others too, until somebody of the
  // higher level has written or edited it.
  return ({ byId, updatedById, createdAt }: Recorded) =>
    asked.has(caller.userId) || (createdAt >= escalatedAt && !asked.has(updatedById ?? byId));
}

type Request = RequestOf<(typeof caseInbox)["restVoxtrelWorkListWsUrl"]["loadTeacherResponses"]>;

export async function loadResponses({ db, caller, body }: Call<Request>) {
  const { languageId } = body;
  const found = await concernFor(db, caller, body.workListId, "responder");
  const isOpenToCaller = await mayChange(db, caller, found);
  const rows = await queries.responsesOf(db, found.id, languageId);
  const students = rows.map(({ response, timeZone, ...row }) => {
    // Formatted row by row, because each row brings its own time zone.
    const shown = (moment: Date) => shownMoment(moment, "both", { languageId, timeZone });
    return {
      voxtrelId: found.id,
      voxtrelHirachyId: response.id,
      replyType: row.actionText,
      replyKey: row.actionName,
      replyComment: response.comment,
      replyOn: shown(response.createdAt),
      teacherFullName: row.byName,
      replyUpdateOn: response.updatedAt ? shown(response.updatedAt) : "",
      replyUpdateBy: row.updatedByName ?? "",
      id: Number(response.closedConcern),
      mayChange: isOpenToCaller(response),
    };
  });
  return { students, version: found.version };
}
