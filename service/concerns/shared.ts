import { and, asc, eq, inArray, or, type SQL, sql } from "drizzle-orm";
import type { AnyPgColumn } from "drizzle-orm/pg-core";
import type { Db } from "../core/database";
import { prepared } from "../core/prepared";
import { notFound, Refusal } from "../core/refusal";
import { loginIfNamesake } from "../identity/shown-names";
import type { Caller } from "../requests/caller";
import { project } from "../tables/clients";
import { concern } from "../tables/concerns";
import { account } from "../tables/people";
import { openToResponder } from "./visibility";

export { escalated, reopened, takenBack } from "./events";
export { higherLevel } from "./higher-level";
export { addNews, forgetOldNews, hasUnread, markClosing, setStatus } from "./progress";
export {
  isVisibleCategory,
  isVisibleProject,
  openedAsPraise,
  openToResponder,
  reportingResponders,
  responderProjects,
  visibleCategories,
} from "./visibility";

type Side = "reporter" | "responder";

/** Where both are possible, whoever reported a concern is its reporter. */
function visibleTo(db: Db, caller: Caller, side: Side | "either"): SQL | undefined {
  const asReporter = eq(concern.reporterId, caller.userId);
  if (side === "reporter") return asReporter;
  const asResponder = openToResponder(db, caller);
  return side === "responder" ? asResponder : or(asReporter, asResponder);
}

const visibleConcern = prepared((db, caller: Caller, side: Side | "either") =>
  db
    .select()
    .from(concern)
    .where(and(eq(concern.id, sql.placeholder("id")), visibleTo(db, caller, side))),
);

/**
 * The concern, if this caller may see it from that side; otherwise the same refusal as for one that does not
 * exist. The project in a page's request is that of its session, not the concern's: it is never asked here.
 */
export async function concernFor(db: Db, caller: Caller, id: number, side: Side | "either" = "either") {
  const [found] = await visibleConcern(db, caller, side).execute({ id });
  if (!found) throw notFound();
  return found;
}

/** For what was decided before the newest entry could be read. */
export const newEntry = () =>
  new Refusal(409, "Something new was written in the meantime. Please read it before you go on.", {
    messageKey: "refusal_newEntry",
  });

/**
 * Concerns that a responder is about to change: all of them, or the refusal. Nobody else changes them until the
 * transaction ends. They are locked in id order to avoid deadlocks.
 */
export async function lockForResponder(tx: Db, caller: Caller, ids: number[]) {
  const wanted = [...new Set(ids)];
  const found = await tx
    .select()
    .from(concern)
    .where(and(inArray(concern.id, wanted), openToResponder(tx, caller)))
    .orderBy(asc(concern.id))
    .for("update");
  if (wanted.length === 0 || found.length < wanted.length) throw notFound();
  return found;
}

const reporterWords: Record<number, [anonymous: string, stakeholder: string]> = {
  7: ["Anonym", "Stakeholder"],
  11: ["Anoniem", "Stakeholder"],
  14: ["Anonyme", "Partie prenante"],
  24: ["Anónimo", "Parte interesada"],
  8: ["Anonym", "Intressent"],
  27: ["Anonym", "Interessent"],
  28: ["Anonym", "Interessent"],
  5: ["匿名", "ステークホルダー"],
};

export const anonymousName = (languageId: number) => reporterWords[languageId]?.[0] ?? "Anonymous";
export const stakeholderWord = (languageId: number) => reporterWords[languageId]?.[1] ?? "Stakeholder";

/** Anybody who joins can take a colleague's name, so what tells them apart stands behind it. Needs `account`. */
export const markedName = (name: SQL | AnyPgColumn, languageId: number) =>
  sql<string>`concat_ws(' ', ${name}, case when ${account.isStakeholder} then ${`(${stakeholderWord(languageId)})`} end, ${loginIfNamesake})`;

/** The reporter's name as responders may read it. Needs `account` joined as the reporter. */
export const shownReporterName = (languageId: number) =>
  sql<string>`case when ${concern.anonymous} then ${anonymousName(languageId)} else ${markedName(account.userName, languageId)} end`;

/** The day of a moment in a concern's life, in its project's time zone. */
export const dayOf = (moment: AnyPgColumn) => sql`(${moment} at time zone (
  select zone.time_zone from ${project} zone where zone.id = ${concern.projectId}))::date`;
export const dayOfReport = dayOf(concern.createdAt);
