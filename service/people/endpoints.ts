/*
 * Answers the requests about a client's people: listing them, showing and saving one, changing
 * many at once, switching accounts on or off, and mailing login details. Apart from the pick
 * lists, the handlers turn the caller and the requested client into a reach and work within it.
 * Changes of status or user type run inside changeRights and end in setStatus, which switches the
 * accounts and mails whoever needs an invitation. Accounts that had to stay inactive come back
 * from there as a list, and the refusal that names them is thrown once changeRights has returned.
 */
import { eq, inArray } from "drizzle-orm";
import { maxChanged } from "../../contract/limits";
import type { ListedPerson, people } from "../../contract/people";
import type { Config } from "../core/config";
import { type Db, isOneOf } from "../core/database";
import { parseIds } from "../core/records";
import { Refusal } from "../core/refusal";
import type { Handlers } from "../requests/endpoints";
import { changeOwn } from "../requests/scope";
import { account, person } from "../tables/people";
import { assertMailIsSet, mailCredentials } from "./credentials-mail";
import { changeRights } from "./last-administrator";
import { conditionsOf, listPeople, ofItsAccount, personRecord } from "./list";
import { type Member, membersOf, membersToChange } from "./load-members";
import { pickListHandlers } from "./pick-lists";
import { assertDepartment, setUserType, userTypeCodeOf } from "./position";
import { type Reach, reachOf } from "./reach";
import { savePerson } from "./save";
import { isInvitedAgain, setActive } from "./status";
import { setSuperiors } from "./superiors";

/**
 * An empty result is told as a success with a message, not as a refusal.
 */
const noRecord = { poi: [], responseCode: 200, responseMessage: "Record Not Found" };
const listAnswer = (poi: ListedPerson[]) => (poi.length > 0 ? { poi } : noRecord);
const accountIds = (members: { id: number }[]) => members.map(({ id }) => id);

/**
 * An invitation that waited was deleted when its entry became inactive, so another one goes out. `raised` get one, too, but only
 * now: nobody inactive is mailed.
 */
async function setStatus(
  tx: Db,
  config: Config,
  { clientId }: Reach,
  members: Member[],
  active?: boolean,
  raised: number[] = [],
) {
  // undefined means that the request leaves the status alone: setActive is not called, and just
  // the raised ones are mailed. The switch must come before the mail, because mailCredentials
  // passes over accounts that are inactive at that moment.
  const kept = active === undefined ? [] : await setActive(tx, members, active);
  const invited = active ? members.filter(isInvitedAgain) : [];
  await mailCredentials(tx, config, clientId, inArray(account.id, [...raised, ...accountIds(invited)]));
  return kept;
}

/** All else is stored. */
const stillInactive = (kept: { userName: string }[]) =>
  new Refusal(
    203,
    "Still inactive: {names}. Another active user has the same address. Set that one to inactive first, or enter another address.",
    {
      messageKey: "people_stillInactive",
      messageValues: { names: kept.map(({ userName }) => userName).join(", ") },
    },
  );

export const personHandlers: Handlers<typeof people>["restConfigurationWsUrl"] = {
  ...pickListHandlers,
  getPois: async ({ db, caller, body }) =>
    listAnswer(await listPeople(db, await reachOf(db, caller, body.clientId), body)),
  getPoiDetailsByPoiId: async ({ db, caller, body }) => {
    const found = await personRecord(
      db,
      await reachOf(db, caller, body.clientId),
      body.poiID,
      body.languageId,
    );
    return found ? { poi: [found] } : noRecord;
  },
  savePoi: async ({ db, caller, body: { clientId, projectId, poi, loaded, overwrites }, service }) =>
    savePerson(db, service.config, await reachOf(db, caller, clientId), projectId, {
      ...poi,
      loaded: loaded?.poi,
      overwrites,
    }),
  getMultuUserChange: async ({ db, caller, body: { clientId, poi }, service: { config } }) => {
    const reach = await reachOf(db, caller, clientId);
    const poiIds = parseIds(poi.poiStrId);
    // Checked before anything is changed, so a list that is too long is refused as a whole.
    if (poiIds.length > maxChanged)
      throw new Refusal(400, "That is too many at once: the limit is {count}.", {
        messageKey: "refusal_tooMany",
        messageValues: { count: maxChanged },
      });
    const kept = await changeRights(db, reach.clientId, async (tx) => {
      const members = await membersToChange(tx, reach, poiIds);
      const ids = accountIds(members);
      const { classId, reportTo1, gradeId, status } = poi;
      if (classId !== undefined) {
        await assertDepartment(tx, reach.clientId, classId, members);
        for (const { clientId, personId: id } of members)
          await changeOwn(tx, person, { id, clientId }, { departmentId: classId });
      }
      // True when the new grade lies below the present one of all members: grade 1 for members of
      // 2 and 3 gives true, for members of 1 and 3 false. setSuperiors runs before the new types
      // are stored, so it has to be told of the coming step down.
      const stepsDown = members.every(({ userTypeId }) => gradeId !== undefined && gradeId < userTypeId);
      if (reportTo1 !== undefined)
        await setSuperiors(tx, reach.clientId, ids, parseIds(reportTo1), { stepsDown });
      const raised: number[] = [];
      if (gradeId !== undefined)
        for (const member of members)
          if (await setUserType(tx, member, userTypeCodeOf(gradeId))) raised.push(member.id);
      // Without a status the value is undefined, not false, so a request that doesn't mention it
      // sets nobody to inactive.
      return setStatus(tx, config, reach, members, status && status === "Y", raised);
    });
    // Thrown here and not inside the callback, where an error would keep the other changes from
    // being stored.
    if (kept.length > 0) throw stillInactive(kept);
    return {};
  },
  statusUpdatePoi: async ({ db, caller, body, service: { config } }) => {
    const reach = await reachOf(db, caller, body.clientId);
    const kept = await changeRights(db, reach.clientId, async (tx) =>
      setStatus(tx, config, reach, await membersToChange(tx, reach, [body.poiId]), body.active !== "Y"),
    );
    if (kept.length > 0) throw stillInactive(kept);
    return { modifyStatus: true };
  },
  sendCredentialsToUser: async ({ db, caller, body, service: { config } }) => {
    assertMailIsSet(config);
    const reach = await reachOf(db, caller, body.clientId);
    const members = await membersOf(db, reach, parseIds(body.poi.poiStrId));
    const { sent, days } = await mailCredentials(
      db,
      config,
      reach.clientId,
      isOneOf(account.id, accountIds(members)),
    );
    // sent also counts people whose first mail still waits in the outbox, so asking again before
    // it goes out is not refused.
    if (sent === 0)
      throw new Refusal(
        400,
        "None of the selected users can be emailed: they are inactive or have no email address.",
        {
          messageKey: "refusal_nobodyToMail",
        },
      );
    return { daysToWait: days };
  },
  getPoisSendCreditionals: async ({ db, caller, body, service: { config } }) => {
    assertMailIsSet(config);
    const reach = await reachOf(db, caller, body.clientId);
    const { whole } = await conditionsOf(db, reach, body);
    // Stays a subquery, which mailCredentials puts into its own condition, so the matching ids are
    // never loaded into the program.
    const matching = db.select({ id: account.id }).from(person).innerJoin(account, ofItsAccount).where(whole);
    const { sent, days } = await mailCredentials(db, config, reach.clientId, inArray(account.id, matching));
    // When nobody was mailed the list isn't read, and the answer is noRecord with daysToWait 0.
    return { ...listAnswer(sent > 0 ? await listPeople(db, reach, body) : []), daysToWait: days };
  },
  sendSupportCredentials: async ({ db, caller, body, service: { config } }) => {
    assertMailIsSet(config);
    const { clientId } = await reachOf(db, caller, body.clientId);
    // mailCredentials adds the client to this condition, so administrators of other clients get
    // nothing.
    const administrators = eq(account.isAdmin, true);
    if ((await mailCredentials(db, config, clientId, administrators)).sent === 0)
      throw new Refusal(201, "No Support users found for selected client");
    return {};
  },
};
