import { and, eq, gt, isNotNull, isNull, lt } from "drizzle-orm";
import type { Config } from "../core/config";
import { type Db, single } from "../core/database";
import { daysAgo } from "../core/days";
import { type Limit, rateLimit } from "../core/rate-limit";
import { Refusal } from "../core/refusal";
import { hashSecret, randomSecret } from "../core/secrets";
import { foldName } from "../core/text";
import { accountsWhere, isOnRecord, type NamedAccount } from "../identity/named-accounts";
import { accountOfOther, isNameConflict, type UserTypeCode, userTypeIds } from "../people/shared";
import type { PublicCall } from "../requests/endpoints";
import { changeOwn } from "../requests/scope";
import { client } from "../tables/clients";
import { account } from "../tables/people";
import { pendingSignUp, type Registration } from "../tables/sign-up";
import { admit } from "./admission";
import { proveMailbox } from "./mailbox";
import { assertCanMail, postMail } from "./mails";

/** The mail says 24, and may have to wait: see core/outbox.ts. */
const linkHours = 72;
const linksToOneAddress: Limit = { name: "activation links", max: 5, minutes: 60 };

interface FormMail {
  organisation: string;
  /** Of the typed password, where the form asks for one. */
  passwordHash?: string;
  /** What the invite code gives. */
  userTypeCode?: UserTypeCode;
}

/**
 * Keeps a public form until its owner opens the mailed link. Whether the address has an account is seen only then. The mail
 * holds nothing that was typed, since anybody may have typed it.
 */
export async function registerByMail(
  db: Db,
  config: Config,
  form: Registration,
  { organisation, passwordHash, userTypeCode = "ST" }: FormMail,
) {
  assertCanMail(config);
  const { emailId, languageId = 1 } = form.account;
  const mailbox = foldName(emailId);
  await rateLimit(db, mailbox, linksToOneAddress);
  const token = randomSecret();
  const expiresAt = new Date(Date.now() + linkHours * 3600_000);
  const choosesPassword = !passwordHash && !config.identityUrl;
  const page = choosesPassword
    ? `pages/createPassword?invitation=${token}&language=${languageId}`
    : `index?verify=${token}&language=${languageId}`;
  await db.transaction(async (tx) => {
    await tx
      .insert(pendingSignUp)
      .values({ tokenHash: hashSecret(token), mailbox, form, passwordHash, expiresAt });
    await postMail(tx, "activation", {
      from: form.clientId,
      isOfForm: true,
      to: emailId,
      languageId,
      welcomes: userTypeCode,
      values: { organisation, link: `${config.publicUrl}CVoxtrelApp/${page}` },
      expiresAt,
    });
  });
}

/** Whether a form waits until the owner of this mailbox opens the mailed link. */
export async function awaitsLink(db: Db, address: string) {
  const isOpen = and(eq(pendingSignUp.isRefused, false), isNull(pendingSignUp.accountId));
  const isOfMailbox = and(
    eq(pendingSignUp.mailbox, foldName(address)),
    gt(pendingSignUp.expiresAt, new Date()),
  );
  return (await db.$count(pendingSignUp, and(isOpen, isOfMailbox))) > 0;
}

/** Where to fill in the form again, with another address or once its link is too old. */
async function pageOf(db: Db, form?: Registration) {
  if (!form) return undefined;
  if (form.inviteCode) return "pages/registerInviteCode";
  if (!form.account.isStakeholder) return "pages/create-account1";
  const [organisation] = await db.select().from(client).where(eq(client.id, form.clientId));
  return organisation && `stkholdersnup?clientcd=${encodeURIComponent(organisation.name)}`;
}

/** For whoever opens a link after its end. */
export async function formOfLink(db: Db, token: string) {
  const [pending] = await db
    .select()
    .from(pendingSignUp)
    .where(eq(pendingSignUp.tokenHash, hashSecret(token)));
  return pending && !pending.accountId ? pageOf(db, pending.form) : undefined;
}

/** A typed password may be a stranger's: it opens no account that the organisation has entered. */
async function letIn(tx: Db, { form, passwordHash }: typeof pendingSignUp.$inferSelect, loginName?: string) {
  const changed = loginName ? { loginName } : {};
  const accountId = await admit(tx, { ...form, account: { ...form.account, ...changed } });
  if (!passwordHash) return accountId;
  const found = single(await accountsWhere(tx, eq(account.id, accountId)));
  if (!found.account.isStakeholder || found.account.userTypeId !== userTypeIds.ST)
    throw accountOfOther(found);
  await changeOwn(tx, account, found.account, { passwordHash, hasLinkPassword: true });
  return accountId;
}

/**
 * Lets in whoever opens such a link, once, and gives the account; nothing for an unknown or old one. The link proves only the
 * mailbox to which it went, so it is over as soon as the account has another address.
 */
export async function openRegistration(
  { db, service, request, reply }: PublicCall<unknown>,
  token: string,
): Promise<NamedAccount | undefined> {
  const isMeant = and(
    eq(pendingSignUp.tokenHash, hashSecret(token)),
    gt(pendingSignUp.expiresAt, new Date()),
  );
  const open = (loginName?: string) =>
    db.transaction(async (tx) => {
      const [pending] = await tx.select().from(pendingSignUp).where(isMeant).for("update");
      if (!pending) return undefined;
      const accountId = pending.accountId ?? (await letIn(tx, pending, loginName));
      await tx.update(pendingSignUp).set({ accountId, passwordHash: null }).where(isMeant);
      const isStillThere = and(eq(account.id, accountId), isOnRecord(pending.form.account.emailId));
      return (await accountsWhere(tx, isStillThere))[0];
    });
  try {
    return await open();
  } catch (error) {
    // Somebody else has taken the user name since.
    if (isNameConflict(error)) {
      const [pending] = await db.select().from(pendingSignUp).where(isMeant);
      return open(pending?.form.account.emailId);
    }
    if (!(error instanceof Refusal)) throw error;
    // Or a sign-in with the typed password would still ask for the link.
    const [refused] = await db.update(pendingSignUp).set({ isRefused: true }).where(isMeant).returning();
    // The way on is then open without another code.
    if (refused) await proveMailbox(db, service.config, request, reply, refused.mailbox);
    throw new Refusal(error.code, error.message, {
      ...error.more,
      provedAddress: refused?.mailbox,
      signUpPage: await pageOf(db, refused?.form),
    });
  }
}

/** Whoever opens the mail weeks later is still led back to the form. */
const daysKept = 30;

export async function deleteExpiredRegistrations(db: Db) {
  const isOver = and(lt(pendingSignUp.expiresAt, new Date()), isNotNull(pendingSignUp.passwordHash));
  await db.update(pendingSignUp).set({ passwordHash: null }).where(isOver);
  await db.delete(pendingSignUp).where(lt(pendingSignUp.expiresAt, daysAgo(daysKept)));
}
