import type { concerns } from "../../contract/concerns";
import type { RequestOf } from "../../contract/endpoint";
import type { Config } from "../core/config";
import type { Db } from "../core/database";
import { shownMoment } from "../core/dates";
import { canSend, post } from "../core/outbox";
import { endOf, exceededLimit, RateLimited, reachedLimit } from "../core/rate-limit";
import { Refusal } from "../core/refusal";
import { screenText } from "../core/screen-texts";
import { decodedText, withColumns, withoutMargins } from "../core/text";
import type { Attach } from "../files/attachments";
import { assertSamePerson } from "../requests/caller";
import type { Call } from "../requests/endpoints";
import { changeOnce } from "../requests/idempotency";
import { ALL } from "../requests/scope";
import { type Concern, concern, concernEntry, now } from "../tables/concerns";
import { escalatableEntry, isBeingWorkedOn } from "./conversation";
import { entriesOf } from "./conversation-queries";
import { escalated } from "./events";
import { higherLevel } from "./higher-level";
import { markClosing, setStatus, withNews } from "./progress";
import * as queries from "./queries";
import { concernFor, newEntry } from "./shared";

type WorkList = (typeof concerns)["restVoxtrelWorkListWsUrl"];

function writtenText(sent: string, hasFile: boolean): string {
  const text = withoutMargins(withColumns(decodedText(sent)));
  if (!text && !hasFile)
    throw new Refusal(204, "Select the image / pdf or enter comment text", {
      messageKey: "default_voxtrelvalidationmsg",
    });
  return text;
}

/** Responders see the same file as the reporter, so an anonymous one tells nothing about its owner. */
const attached = (call: Call<Attached>, anonymous: boolean) =>
  hasFile(call)
    ? { data: dataOf(call), name: call.body.imageFileName, anonymous, sender: call.caller }
    : undefined;
const dataOf = ({ request, body }: Call<Attached>) => request.attachment ?? body.imageData;
const hasFile = (call: Call<Attached>) => dataOf(call).length > 0;
type Attached = { imageData: string; imageFileName: string };

/** To about a kilometre for anonymous concerns: the exact place may be somebody's home. */
function position(latitude: string, longitude: string, anonymous: boolean) {
  const [north, east] = [Number(latitude), Number(longitude)];
  const isKnown = Math.abs(north) <= 90 && Math.abs(east) <= 180 && (north !== 0 || east !== 0);
  if (!isKnown) return {};
  const shown = (degrees: number) => (anonymous ? degrees.toFixed(2) : String(degrees));
  return { latitude: shown(north), longitude: shown(east) };
}

/**
 * In the transaction of the report, so that one that is refused uses nothing up. With an `amount` of 0 it only refuses:
 * before the file is worked on.
 */
async function countReport(tx: Db, { service, caller, body }: Call<Raised>, projectId: number, amount = 1) {
  const { hourlyReports, dailyReports } = service.config;
  const limits = [
    { name: "reports an hour", max: hourlyReports, minutes: 60 },
    { name: "reports a day", max: dailyReports, minutes: 24 * 60 },
  ];
  const exceeded = await (amount === 0 ? reachedLimit : exceededLimit)(tx, caller.userId, limits);
  if (!exceeded) return;
  const { timeZone } = await queries.projectById(tx, projectId);
  const end = await endOf(tx, caller.userId, exceeded);
  throw new RateLimited(
    exceeded,
    "You have sent many reports in a short time. Your text stays here: you can send it from {time} on.",
    "refusal_manyReports",
    { time: shownMoment(end, "both", { languageId: body.languageId, timeZone }) },
  );
}

/**
 * The page names a company that is closed to this person by now, and in the own one others read the report. As after a lost
 * session, the page opens anew with what was written.
 */
const otherCompany = async (db: Db, projectId: number) =>
  new Refusal(
    401,
    "You no longer belong to the company that this report was for. Your text is kept: if you send it again, it goes to {company}.",
    {
      messageKey: "refusal_otherCompany",
      messageValues: { company: (await queries.projectById(db, projectId)).name },
    },
  );

type Raised = RequestOf<(typeof concerns)["restVoxtrelWsUrl"]["savePoiComment"]>;

export async function raise(call: Call<Raised>) {
  const { db, caller, body, service } = call;
  assertSamePerson(caller, body.userId);
  const text = writtenText(body.commentText, hasFile(call));
  const anonymous = body.anonymusFlag === "A";
  // Refused rather than sent under the name: whoever asked for anonymity must not be named.
  if (anonymous && caller.isStakeholder)
    throw new Refusal(204, "Stakeholders write under their own name, not anonymously.", {
      messageKey: "refusal_ownName",
    });
  const { categoryId, incidentLocationId: locationId } = body;
  const choices = { projectId: body.projectId, categoryId, locationId };
  const { isOffered, projectId } = await queries.checkChoices(db, caller, choices);
  if (![ALL, projectId].includes(body.projectId)) throw await otherCompany(db, projectId);
  if (!isOffered)
    throw new Refusal(204, "This category or location is no longer offered. Please choose again.", {
      messageKey: "refusal_listChanged",
    });
  if (hasFile(call)) await countReport(db, call, projectId, 0);
  const save = async (tx: Db, attach: Attach) => {
    await countReport(tx, call, projectId);
    await tx.insert(concern).values({
      clientId: caller.clientId,
      projectId,
      reporterId: caller.userId,
      anonymous,
      categoryId,
      locationId,
      text,
      attachmentId: await attach(tx),
      ...position(body.latitude, body.longitude, anonymous),
      languageId: body.languageId,
    });
    return {};
  };
  return service.files.during(db, attached(call, anonymous), (attach) =>
    changeOnce(call, (tx) => save(tx, attach)),
  );
}

function assertAnswerable(found: Concern) {
  if (!isBeingWorkedOn(found) || !found.reporterMayAnswer)
    throw new Refusal(409, "This report can no longer be answered.", { messageKey: "refusal_noAnswer" });
}

export async function answer(call: Call<RequestOf<WorkList["saveStudentReplyOnVoxtrel"]>>) {
  const { db, caller, body, service } = call;
  const text = writtenText(body.replyComment, hasFile(call));
  const save = async (tx: Db, attach: Attach) => {
    await queries.lock(tx, body.workListId);
    const found = await concernFor(tx, caller, body.workListId, "reporter");
    assertAnswerable(found);
    const entry = {
      concernId: found.id,
      side: "reporter",
      authorId: caller.userId,
      text,
      attachmentId: await attach(tx),
    } as const;
    await tx.insert(concernEntry).values(entry);
    await queries.change(tx, found, {
      readByResponder: false,
      lastEntryAt: now,
      reporterActedAt: now,
      ...withNews,
    });
    return {};
  };
  // Before the file is worked on: a refused answer costs nothing.
  const asked = await concernFor(db, caller, body.workListId, "reporter");
  assertAnswerable(asked);
  return service.files.during(db, attached(call, asked.anonymous), (attach) =>
    changeOnce(call, (tx) => save(tx, attach)),
  );
}

/** Where a concern goes when its reporter asks for a higher level: one that was settled is taken up again. */
const takenUpAs = { New: "New", Pending: "Pending", Closed: "Pending", Junk: "New" } as const;

export function escalate(call: Call<RequestOf<WorkList["escalateIncidentReport"]>>) {
  const { caller, body, service } = call;
  return changeOnce(call, async (tx) => {
    await queries.lock(tx, body.voxtrelId);
    const found = await concernFor(tx, caller, body.voxtrelId, "reporter");
    if (found.version > (body.shownVersion ?? found.version)) throw newEntry();
    const project = await queries.projectById(tx, found.projectId);
    const entries = await entriesOf(tx, found.id, found.languageId, false);
    if ((await escalatableEntry(tx, found, entries)) !== body.poiCommentId)
      throw new Refusal(409, "This report cannot be escalated now.", {
        messageKey: "refusal_noEscalation",
      });
    await queries.change(tx, found, {
      escalatedAt: now,
      lastEntryAt: now,
      readByResponder: false,
      reporterActedAt: now,
      ...withNews,
    });
    const to = takenUpAs[found.status];
    const move = { concernId: found.id, from: found.status, to, reason: escalated, byId: caller.userId };
    await setStatus(tx, [move], to);
    if (found.status === "Closed") await markClosing(tx, [found.id]);
    if (!project.mailsEscalations || (await tellHigherLevel(tx, service.config, found, project.name)))
      return { isToldByMail: true };
    // The line also holds the request, so it must not name the concern.
    call.log.warn({ projectId: project.id }, "A concern was escalated, and nobody could be mailed about it");
    return { isToldByMail: false };
  });
}

async function tellHigherLevel(tx: Db, config: Config, concern: Concern, project: string): Promise<boolean> {
  const { id, clientId } = concern;
  if (!canSend(config, "email")) return false;
  const recipients = (await higherLevel(tx, concern)).filter(({ emailId }) => emailId);
  for (const { emailId, languageId } of recipients) {
    const text = (key: string, english: string) =>
      screenText(tx, languageId, key, english, { id: String(id), project });
    const request = "The person who sent report {id} ({project}) asks for a higher level.";
    const subject = await text("mail_escalated", "Report {id} was escalated");
    const wasJunk =
      concern.status === "Junk" && (await text("mail_escalatedJunk", "It had been marked as Junk."));
    const reason = [await text("mail_escalatedText", request), wasJunk].filter(Boolean).join(" ");
    const body = `${reason}\n\n${config.publicUrl}CVoxtrelApp/pages/inbox?concern=${id}`;
    await post(tx, { channel: "email", recipient: String(emailId), subject, body }, { from: clientId });
  }
  return recipients.length > 0;
}
