import { and, asc, desc, eq, gt, lt, type SQL } from "drizzle-orm";
import { defaultClientName } from "../../contract/built-in-clients";
import type { RequestOf } from "../../contract/endpoint";
import type { signUp } from "../../contract/sign-up";
import { superiorsIn } from "../clients/shared";
import type { Config } from "../core/config";
import type { Db } from "../core/database";
import { rateLimit } from "../core/rate-limit";
import { Refusal } from "../core/refusal";
import { hashSecret, randomSecret } from "../core/secrets";
import { foldName } from "../core/text";
import {
  accountAt,
  assertCanMail,
  awaits,
  openAdded,
  postMail,
  registerByMail,
  spendMailboxProof,
} from "../credentials/shared";
import { createMember, userTypeIds } from "../people/shared";
import type { PublicCall } from "../requests/endpoints";
import { changeOwn } from "../requests/scope";
import { client, project } from "../tables/clients";
import { account } from "../tables/people";
import { pendingSignUp } from "../tables/sign-up";
import { type Applicant, applicantOf, hashSignUpPassword, recordsOf } from "./applicant";
import { isClientNamed } from "./founding";

/** The mail says 24, and may have to wait: see core/outbox.ts. */
const linkHours = 72;
const linksToOneAddress = { name: "activation links", max: 5, minutes: 60 };

/** The project that a stakeholder of an active organisation joins: the wanted one, else the first. */
async function placeIn(db: Db, ofClient: SQL, projectId?: number | null) {
  const [found] = await db
    .select({ project, clientName: client.name })
    .from(client)
    .innerJoin(project, eq(project.clientId, client.id))
    .where(and(ofClient, eq(client.active, true), eq(project.active, true)))
    .orderBy(desc(eq(project.id, projectId ?? 0)), asc(project.id))
    .limit(1);
  return found && { ...found.project, clientName: found.clientName };
}
type Place = NonNullable<Awaited<ReturnType<typeof placeIn>>>;

export const placeOfClientCode = (db: Db, code: string, projectId?: number) =>
  placeIn(db, isClientNamed(code), projectId);

/** A sign-up whose link was not opened gives way to the next one. */
async function replacePending(tx: Db, { emailId }: Applicant) {
  const isOfAddress = eq(pendingSignUp.mailbox, foldName(emailId));
  await tx.delete(pendingSignUp).where(and(isOfAddress, eq(pendingSignUp.isOpened, false)));
}

async function addStakeholder(
  tx: Db,
  place: Place,
  applicant: Applicant,
  more: Parameters<typeof recordsOf>[1] = {},
) {
  return createMember(tx, {
    clientId: place.clientId,
    projectIds: [place.id],
    userTypeCode: "ST",
    ...recordsOf(applicant, { isStakeholder: true, ...more }),
    reportsTo: (await superiorsIn(tx, place)).map(({ id }) => id),
  });
}

/** Replaces an earlier sign-up of the address whole, its password included. */
async function mailLink(db: Db, config: Config, place: Place, applicant: Applicant, passwordHash: string) {
  assertCanMail(config);
  const mailbox = foldName(applicant.emailId);
  await rateLimit(db, mailbox, linksToOneAddress);
  const token = randomSecret();
  const expiresAt = new Date(Date.now() + linkHours * 3600_000);
  const row = {
    ...applicant,
    clientId: place.clientId,
    projectId: place.id,
    passwordHash,
    tokenHash: hashSecret(token),
    expiresAt,
    isOpened: false,
  };
  await db.transaction(async (tx) => {
    await tx
      .insert(pendingSignUp)
      .values({ mailbox, ...row })
      .onConflictDoUpdate({ target: pendingSignUp.mailbox, set: row });
    await postMail(tx, "activation", {
      from: place.clientId,
      to: applicant.emailId,
      languageId: applicant.languageId,
      values: {
        organisation: place.clientName,
        link: `${config.publicUrl}CVoxtrelApp/index?verify=${token}`,
      },
      expiresAt,
    });
  });
}

type SignUp = RequestOf<typeof signUp.restConfigurationWsUrl.savePoiStakeHolder>;

export async function savePoiStakeHolder({ db, body, request, service: { config } }: PublicCall<SignUp>) {
  const { vclientCode = defaultClientName, poi, languageId } = body;
  const place = await placeOfClientCode(db, vclientCode, body.projectId);
  if (!place)
    throw new Refusal(404, "This link leads to no organization. Please ask for a new link.", {
      messageKey: "signUp_unknownClient",
    });
  const { clientId } = place;
  const applicant = await applicantOf(db, { ...poi, emailId: poi.email, mobile: poi.cellPhone, languageId });
  const { emailId } = applicant;
  const join = (tx: Db) => addStakeholder(tx, place, applicant);
  if (poi.userLoginPassword === undefined) {
    assertCanMail(config);
    await registerByMail(db, config, clientId, emailId, join);
    return {};
  }
  const passwordHash = await hashSignUpPassword(config, poi.userLoginPassword);
  const isActive = await db.transaction(async (tx) => {
    if (!(await spendMailboxProof(tx, request, emailId))) return false;
    const added = await openAdded(tx, clientId, applicant);
    await replacePending(tx, applicant);
    const proved = { provedEmail: emailId, passwordHash };
    if (added) await changeOwn(tx, account, added, proved);
    else await addStakeholder(tx, place, applicant, proved);
    return true;
  });
  if (isActive) return { awaitsLink: false };
  // Only the mailbox is told that it has an account, with the way in.
  if (await accountAt(db, clientId, emailId)) await registerByMail(db, config, clientId, emailId, join);
  else await mailLink(db, config, place, applicant, passwordHash);
  return { awaitsLink: true };
}

/**
 * Makes the account that a mailed link stands for, once. Its password was typed by somebody who may not read this mailbox:
 * it opens no account that is in use, or has rights over others.
 */
export function completeSignUp(db: Db, token: string): Promise<boolean> {
  const isMeant = and(
    eq(pendingSignUp.tokenHash, hashSecret(token)),
    gt(pendingSignUp.expiresAt, new Date()),
  );
  return db.transaction(async (tx) => {
    const [pending] = await tx.select().from(pendingSignUp).where(isMeant).for("update");
    if (!pending || pending.isOpened) return Boolean(pending);
    const { clientId, emailId, passwordHash } = pending;
    const place = await placeIn(tx, eq(client.id, clientId), pending.projectId);
    const known = await accountAt(tx, clientId, emailId);
    if (!place) return false;
    await tx.update(pendingSignUp).set({ isOpened: true, passwordHash: "" }).where(isMeant);
    const opened = { provedEmail: emailId, passwordHash, hasLinkPassword: true };
    if (!known) await addStakeholder(tx, place, pending, opened);
    else if (awaits(known, pending) && !known.passwordHash && known.userTypeId === userTypeIds.ST)
      await changeOwn(tx, account, known, opened);
    return true;
  });
}

export async function deleteExpiredSignUps(db: Db) {
  await db.delete(pendingSignUp).where(lt(pendingSignUp.expiresAt, new Date()));
}
