/*
 * Turns the choices of a sender (client, projects, user types, gender, departments) into one SQL
 * condition on `account`, and uses it to count devices and users, to push a notice and to send a
 * template by mail. `isInAudience` builds that condition for the three, so a count and a send with
 * the same choices select by the same rule. It must therefore be used in a query that has
 * `account` in scope. The handlers for reading notices work on the caller's own recipient rows
 * instead and need no audience.
 */
import { and, asc, desc, eq, exists, inArray, isNull, not, sql } from "drizzle-orm";
import type { Audience, companies, pushes, templateMails } from "../../contract/notices";
import { contactMethods } from "../../contract/notices/constants";
import { type Db, isOneOf, single } from "../core/database";
import { shownMoment } from "../core/dates";
import { parseIds } from "../core/records";
import { badInput, notFound, Refusal } from "../core/refusal";
import { decodedText, flag } from "../core/text";
import type { Caller } from "../requests/caller";
import type { Call, HandlersOf } from "../requests/endpoints";
import { changeOnce } from "../requests/idempotency";
import { clientScope, projectFor, projectScope } from "../requests/scope";
import { project } from "../tables/clients";
import { notice, noticeRecipient } from "../tables/concerns";
import { department } from "../tables/lookup-lists";
import { account, accountProject, person, userType } from "../tables/people";
import { pushDevice } from "../tables/sign-in";
import { deliver } from "./delivery";
import { knownIds, required } from "./input";
import { sendNotice } from "./shared";
import { templateFor, templatesOf } from "./templates";

/** With all departments chosen nobody is left out, also not who belongs to none. */
async function isInDepartments(db: Db, clientId: number, joined: string) {
  // Used twice: to look up the chosen ids within this client, and to keep other clients'
  // departments out of the count of those left out.
  const isOwn = eq(department.clientId, clientId);
  const chosen = await knownIds(db, department, joined, isOwn);
  // An inactive department that was not chosen does not count as left out. With active departments
  // 1, 2 and 3, choosing 1 and 2 leaves one out, so the filter applies; choosing 1, 2 and 3 leaves
  // none, so it is dropped.
  const isLeftOut = and(isOwn, eq(department.active, true), not(isOneOf(department.id, chosen)));
  // `undefined` means no condition, since `and` skips it. An empty choice ends here too and so
  // filters nobody.
  if (chosen.length === 0 || (await db.$count(department, isLeftOut)) === 0) return undefined;
  return isOneOf(person.departmentId, chosen);
}

/** A condition on `account`, for the counts and the sends alike. */
async function isInAudience(db: Db, caller: Caller, { gender, ...chosen }: Audience) {
  const clientId = clientScope(caller, chosen.clientId);
  const projectIds = await knownIds(
    db,
    project,
    chosen.projectIDS,
    inArray(project.id, await projectScope(db, caller)),
  );
  const userTypes = await knownIds(db, userType, chosen.gradeIds, undefined);
  // Gender "-1" stands for no filter. If the departments give no condition either, `and` yields
  // `undefined` and the subquery on `person` below is left out altogether, so accounts without a
  // person row stay in.
  const ofPerson = and(
    gender === "-1" ? undefined : eq(person.gender, gender),
    await isInDepartments(db, clientId, chosen.classIds),
  );
  // Refers to the `account` row of the outer query. As an `exists`, it keeps somebody who belongs
  // to two chosen projects as one row, where a join would count and notify them twice.
  const isMember = and(
    eq(accountProject.accountId, account.id),
    isOneOf(accountProject.projectId, projectIds),
  );
  // Stakeholders are left out as soon as user types are chosen; without such a choice they belong
  // to the audience.
  return and(
    eq(account.clientId, clientId),
    eq(account.active, true),
    exists(db.select().from(accountProject).where(isMember)),
    userTypes.length > 0
      ? and(isOneOf(account.userTypeId, userTypes), not(account.isStakeholder))
      : undefined,
    ofPerson && inArray(account.id, db.select({ id: person.accountId }).from(person).where(ofPerson)),
  );
}

/**
 * The stored platform is lowercased, so callers must pass it in lower case. The filter lets one
 * query count several platforms, and the cast avoids a bigint, which Postgres drivers commonly
 * hand over as a string.
 */
const devicesOn = (platform: string) =>
  sql<number>`count(*) filter (where lower(${pushDevice.platform}) = ${platform})::int`;

export const pushHandlers: HandlersOf<typeof pushes> = {
  loadNotificationsByUserId: async ({ db, caller, body: { languageId } }) => {
    const { timeZone } = await projectFor(db, caller);
    const found = await db
      .select({ notice, readAt: noticeRecipient.readAt })
      .from(noticeRecipient)
      .innerJoin(notice, eq(notice.id, noticeRecipient.noticeId))
      .where(eq(noticeRecipient.accountId, caller.userId))
      .orderBy(desc(notice.createdAt), desc(notice.id));
    const pushnotificationdetails = found.map(({ notice, readAt }) => ({
      userloid: notice.id,
      subject: notice.title,
      message: notice.text,
      repldate: shownMoment(notice.createdAt, "date", { languageId, timeZone }),
      readstatus: flag(readAt !== null),
    }));
    // With nothing found the spread adds the response code; otherwise it spreads `false`, which
    // adds no key.
    return { pushnotificationdetails, ...(found.length === 0 && { responseCode: 201 }) };
  },

  markAllReadNotificationsByUserId: async ({ db, caller }) => {
    // The null check keeps the time of the first reading when this is called again.
    await db
      .update(noticeRecipient)
      .set({ readAt: sql`now()` })
      .where(and(eq(noticeRecipient.accountId, caller.userId), isNull(noticeRecipient.readAt)));
    return {};
  },

  loadMobileDeviceCount: async ({ db, caller, body }) => {
    const audience = await isInAudience(db, caller, body);
    // Leaves out devices first seen in the current month: on 15 June one from 31 May counts and
    // one from 1 June does not. A device without a date counts as old.
    const isOld = sql`coalesce(${pushDevice.firstSeenOn} < date_trunc('month', current_date), true)`;
    const devices = await db
      .select({ iosCount: devicesOn("ios"), androidCount: devicesOn("android") })
      .from(pushDevice)
      .innerJoin(account, eq(account.id, pushDevice.accountId))
      .where(and(audience, isOld));
    // Users are counted without the join to devices, so this number includes accounts that have no
    // device.
    return { ...single(devices), userCount: await db.$count(account, audience) };
  },

  savePushMessagelog: (call) =>
    changeOnce(call, async (tx) => {
      const { caller, body } = call;
      const title = required(decodedText(body.pushmessagesubject), "Please enter subject");
      const text = required(decodedText(body.pushmessage), "Please enter message");
      const audience = await isInAudience(tx, caller, body);
      const values = { clientId: caller.clientId, title, text };
      // The notice row is inserted before the number of recipients is known. Throwing, rather than
      // returning a code, is what ends the transaction without that row.
      if ((await sendNotice(tx, values, audience)) === 0) {
        const message = "Notification cannot be sent as there is no users registered for selected school.";
        throw new Refusal(201, message, { messageKey: "pushNotificationZeroUserCount" });
      }
      return {};
    }),
};

export const companyHandlers: HandlersOf<typeof companies> = {
  loadVoxtrelSchoolList: async ({ db, caller }) => ({
    schoolList: await db
      .select({ projectId: project.id, projectName: project.name })
      .from(project)
      .where(and(inArray(project.id, await projectScope(db, caller)), eq(project.active, true)))
      .orderBy(asc(project.name)),
  }),
};

const listTemplates = async ({ db, caller, body: { langId } }: Call<{ langId: number }>) => ({
  notificationTemplate: (await templatesOf(db, caller.clientId)).flatMap(({ id, name, texts }) => {
    // There is no fallback to another language here: a template without markup in the requested
    // one is dropped from the list.
    const markup = texts[langId]?.markup;
    return markup ? [{ id, tempName: name, languageWiseTemplate: { [langId]: markup } }] : [];
  }),
});

export const templateMailHandlers: HandlersOf<typeof templateMails> = {
  getUserWiseTemplates: listTemplates,
  getLanguageWiseTemplateList: listTemplates,
  sendReachOut: (call) =>
    deliver(call, async (tx) => {
      const { caller, body } = call;
      const content = (await templateFor(tx, caller.clientId, body.templateId)).texts[body.languageId];
      if (!content) throw notFound();
      const to = await isInAudience(tx, caller, body);
      // The mail is sent on behalf of the first project, while the audience covers the chosen ones
      // together: "21,22" gives 21 here. An empty list leaves this undefined and is refused below.
      const [projectId] = parseIds(body.projectIDS);
      if (!projectId) throw badInput("Please select company");
      return { projectId, method: contactMethods[0], content, to };
    }),
};
