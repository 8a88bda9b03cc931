/*
 * Takes one submitted person form, cleans and checks it, then writes it in a callback run by
 * `changeRights`. The checks on the form itself come first, so a form they refuse never reaches
 * that callback. Inside, the address is locked before the person is added, edited or replaced, and
 * a mail with credentials follows when the write asks for one.
 */
import { eq } from "drizzle-orm";
import { plainAddress } from "../../contract/contact-rules";
import type { Config } from "../core/config";
import type { Db } from "../core/database";
import { notAllowed, Refusal } from "../core/refusal";
import { account } from "../tables/people";
import { addPerson } from "./add-person";
import { type EditedPerson, editPerson } from "./change-person";
import { mailCredentials } from "./credentials-mail";
import { faultOf } from "./fields";
import { changeRights } from "./last-administrator";
import { lockAddresses } from "./matching";
import { isCodeConflict } from "./members";
import { userTypeCodeOf } from "./position";
import type { Reach } from "./reach";
import { replacePerson } from "./replace-person";

const trimmed = <T extends object>(fields: T) =>
  Object.fromEntries(
    Object.entries(fields).map(([key, value]) => [key, typeof value === "string" ? value.trim() : value]),
  ) as T;

/** The answer to a "No" was lost: the entry that is still open belongs to the earlier person. */
const alreadyReplaced = () =>
  new Refusal(
    203,
    "Your earlier change was saved after all. To change more, open this person in the user list again.",
    { messageKey: "people_alreadyReplaced" },
  );

/** Adds the person of id 0 and changes any other. Gives the id of the record, and in how many days a mail goes out. */
export async function savePerson(
  db: Db,
  config: Config,
  reach: Reach,
  projectId: number,
  sent: EditedPerson,
) {
  // Trimmed just like the form itself, or a stray space would make an unchanged field look
  // changed.
  const loaded = sent.loaded && trimmed(sent.loaded);
  const poi = { ...trimmed(sent), email: plainAddress(sent.email), loaded };
  if (poi.isAdmin && !reach.caller.isAdmin) throw notAllowed();
  if (loaded?.isSamePerson === false) throw alreadyReplaced();
  // The result is dropped, so the call matters only if it throws. A grade that equals the loaded
  // one is not looked up again.
  if (poi.grade !== poi.loaded?.grade) userTypeCodeOf(poi.grade);
  // An empty login type skips this. Otherwise "2" passes with grade 2 and is refused with grade 1.
  if (poi.loginTypeId && Number(poi.loginTypeId) !== poi.grade)
    throw new Refusal(400, "User Type and Login Type should be same", { messageKey: "people_typesDiffer" });
  const fault = faultOf(poi);
  if (fault) throw new Refusal(400, fault.message, { messageKey: fault.messageKey });
  try {
    return await changeRights(db, reach.clientId, async (tx) => {
      await lockAddresses(tx, reach.clientId, [poi.email]);
      // Only an explicit false replaces the person; a missing answer edits. An id of 0 adds,
      // whatever the answer.
      const change = poi.isSamePerson === false ? replacePerson : editPerson;
      const { accountId, personId, needsPassword } = await (poi.poiId === 0
        ? addPerson(tx, config, reach, projectId, poi)
        : change(tx, config, reach, poi));
      // Runs after the write, as it needs the `accountId` that the write gives.
      const mailed =
        needsPassword && (await mailCredentials(tx, config, reach.clientId, eq(account.id, accountId)));
      return { poiID: personId, daysToWait: mailed ? mailed.days : 0 };
    });
  } catch (error) {
    // Caught outside `changeRights`, so the error has already left its callback when it becomes an
    // answer.
    if (isCodeConflict(error)) throw new Refusal(200, "EMPCODE");
    throw error;
  }
}
