/*
 * Saves what people change in their own profile, and serves profile pictures within an
 * organisation. A new address can take several requests: as long as a mailbox is still to be
 * proved, the answer names it and the rest of the form is saved without the address. Once the
 * browser holds the proofs, the same form sent again stores the address. The decision falls before
 * the transaction, which then repeats under locks the checks that another request could have
 * overturned.
 */
import { and, eq } from "drizzle-orm";
import type { FastifyInstance } from "fastify";
import type { credentials } from "../../contract/credentials";
import type { RequestOf } from "../../contract/endpoint";
import { picturesPath } from "../../contract/roots";
import { validMailbox, validPhone } from "../core/contact";
import { type Db, databaseTime, single } from "../core/database";
import { type Limit, rateLimit } from "../core/rate-limit";
import { lostSession, Refusal } from "../core/refusal";
import { foldName, isSameName } from "../core/text";
import { isTaken } from "../identity/named-accounts";
import { checkPassword } from "../identity/passwords";
import { refuseSignIn } from "../identity/refusals";
import { isClosedSince } from "../identity/sessions";
import { addressTaken, changeContacts, lockAddresses, lockRights } from "../people/shared";
import { findCaller } from "../requests/access";
import { assertSamePerson } from "../requests/caller";
import type { Call, Service } from "../requests/endpoints";
import { changedBy } from "../requests/forms";
import { attachment } from "../tables/files";
import { account } from "../tables/people";
import { hasMailboxProof, requireMailboxProof } from "./mailbox";

/** From the server's root, so that it outlasts a change of the public address. */
const pictureAddress = (accountId: number | string, storedName: string) =>
  `/${picturesPath}profile/${accountId}/${storedName}`;

/** Each one mails the old address, which may be anybody's. */
const addressChanges: Limit = { name: "changes of the own address", max: 10, minutes: 24 * 60 };

/** Gives the id of the file that the new picture replaces. */
async function replacePicture(tx: Db, accountId: number, attachmentId: number) {
  const own = eq(account.id, accountId);
  const { picture } = single(await tx.select({ picture: account.picture }).from(account).where(own));
  const { storedName } = single(await tx.select().from(attachment).where(eq(attachment.id, attachmentId)));
  await tx
    .update(account)
    .set({ picture: pictureAddress(accountId, storedName) })
    .where(own);
  // With the account's own prefix cut off, the second part is the stored name: `/…profile/7/a.png`
  // gives `a.png`. A picture from elsewhere has no such part.
  const oldName = picture?.split(pictureAddress(accountId, ""))[1] ?? "";
  return (await tx.select().from(attachment).where(eq(attachment.storedName, oldName)))[0]?.id;
}

type Details = RequestOf<typeof credentials.restAdminWsUrl.updateUserDetails>;

type Account = typeof account.$inferSelect;

/** Proves the owner by the password, or where we have none, by the old mailbox. Gives the mailbox that is to be proved. */
async function ownerStep({ db, body, request, service }: Call<Details>, own: Account, address: string) {
  if (own.passwordHash && !service.config.identityUrl) {
    const checked = await checkPassword(db, request, own.loginName, body.password ?? "", {
      accountId: own.id,
    });
    // The check goes by login name, so the account that it found must also be the caller's. Every
    // outcome but "locked" is reported as a wrong password.
    if (checked.outcome !== "right" || checked.accountId !== own.id)
      throw refuseSignIn(checked.outcome === "locked" ? "locked" : "wrong");
    return undefined;
  }
  // The proved address comes before the one on record, which may never have been confirmed.
  const old = foldName(own.provedEmail ?? own.emailId ?? "");
  if (!old)
    throw new Refusal(
      403,
      "Please ask your administrator to enter your email address. Then confirm it here.",
      {
        messageKey: "credentials_askForAddress",
      },
    );
  // Where old and new are the same mailbox, `addressStep` asks for its proof anyway, so it is not
  // asked for here.
  return isSameName(old, address) || (await hasMailboxProof(db, request, old)) ? undefined : old;
}

const contacts = {
  // `changesOfOwn` puts the stored address in lower case as well, so that other capitals do not
  // count as a change. The password is left out, since it only proves the owner.
  valuesOf: (sent: Pick<Details, "emailId" | "notificationMobile" | "password">) => ({
    emailId: sent.emailId.toLowerCase(),
    notificationMobile: sent.notificationMobile,
  }),
};

/** "same" where the address stays, or the mailbox that is to be proved first. A session alone changes none. */
async function addressStep(call: Call<Details>, own: Account, address: string) {
  const { db, body, request } = call;
  const isSame = isSameName(address, own.emailId ?? "");
  // An address that stays but was never proved gets past this line, so that its owner can confirm
  // it by sending the password.
  if (isSame && isSameName(address, own.provedEmail ?? "")) return "same";
  // Pages that save something else send no password.
  if (isSame && body.password === undefined) return "same";
  const isProved = await hasMailboxProof(db, request, address);
  const oldMailbox = await ownerStep(call, own, address);
  if (oldMailbox) return { mailbox: oldMailbox };
  // Asked only after the owner's step, so that a session alone does not find out which addresses
  // are in use, and before a code is asked for an address that cannot be had.
  if (await isTaken(db, address, own.clientId, own.id)) return "taken";
  if (!isProved) return { mailbox: address };
  // Counted only when both steps are done: requests that still wait for a proof use up none of the
  // ten.
  await rateLimit(db, own.id, addressChanges);
  return "proved";
}

/** The caller's account, and what the form changes in it. */
async function changesOfOwn(db: Db, { caller, body }: Call<Details>) {
  const own = single(await db.select().from(account).where(eq(account.id, caller.userId)));
  const stored = { emailId: own.emailId?.toLowerCase(), notificationMobile: own.notificationMobile ?? "" };
  const { emailId, notificationMobile: typed } = changedBy(stored, body, contacts);
  const notificationMobile = typed === undefined ? undefined : validPhone(typed, own.notificationMobile);
  return { own, emailId, notificationMobile };
}

export async function updateUserDetails(call: Call<Details>) {
  const { db, caller, body, request, service } = call;
  assertSamePerson(caller, body.userId);
  // Read before the account, so that `isClosedSince` also notices sessions closed while the
  // password was being checked.
  const startedAt = await databaseTime(db);
  const { own, emailId } = await changesOfOwn(db, call);
  const isKept = emailId === undefined && body.password === undefined;
  // A kept address is not validated again, so an old or absent one does not stop somebody from
  // saving a phone number or picture.
  const address = isKept ? (own.emailId ?? "") : validMailbox(body.emailId);
  const step = isKept ? "same" : await addressStep(call, own, address);
  // Nothing is saved here, neither the phone number nor the picture.
  if (step === "taken") return { userNameResult: true, emailIdResult: false, updateResult: false };
  const data = request.attachment ?? body.imageData;
  const file = data?.length ? { data, name: "picture", picturesOnly: true, sender: caller } : undefined;
  const replaced = await service.files.during(db, file, (attach) =>
    db.transaction(async (tx) => {
      const { userId: id, clientId } = caller;
      await lockRights(tx, clientId);
      // An administrator may have changed the same since.
      const { notificationMobile } = await changesOfOwn(tx, call);
      if (step === "proved") {
        // The check in `addressStep` held no lock. With it, of two requests for the same address
        // the second waits, and then finds it taken.
        await lockAddresses(tx, clientId, [address]);
        if (await isTaken(tx, address, clientId, id)) throw addressTaken();
        // A recovery of the account meanwhile wins.
        if (await isClosedSince(tx, caller.userId, startedAt, "update")) throw lostSession();
        // Spends the proof that was only looked at before. It comes after the other checks, and if
        // anything later throws, the rollback gives it back.
        await requireMailboxProof(tx, request, address);
      }
      // For any other step this is `false`, which spreads to nothing, so the address columns stay
      // untouched.
      const newAddress = step === "proved" && { emailId: address, provedEmail: address };
      await changeContacts(tx, service.config, { id, clientId }, { notificationMobile, ...newAddress });
      const attachmentId = await attach(tx);
      return attachmentId && replacePicture(tx, caller.userId, attachmentId);
    }),
  );
  // Only after the commit: had the transaction failed, the account would still point to the old
  // file.
  if (replaced) await service.files.remove(db, replaced);
  // Tells the page which mailbox needs a code before it sends the form again.
  const awaited = typeof step === "object" && { awaitsCode: true, ...step };
  return { userNameResult: true, emailIdResult: true, updateResult: true, ...awaited };
}

/** For the people of the same organisation. An `img` sends no token, so the session cookie decides. */
export function serveProfilePictures(app: FastifyInstance, service: Service) {
  const { db, files } = service;
  // Nine digits at most keep the id within a 32-bit integer.
  const url = pictureAddress(":accountId(^\\d{1,9}$)", ":name");
  app.get<{ Params: { accountId: string; name: string } }>(url, async (request, reply) => {
    const { accountId, name } = request.params;
    const caller = await findCaller(service, request);
    if (!caller) return reply.code(404).send();
    const [owner] = await db
      .select({ picture: account.picture })
      .from(account)
      .where(and(eq(account.id, Number(accountId)), eq(account.clientId, caller.clientId)));
    // Compares the whole address, so only the current picture is sent. A replaced one gets the
    // same 404 as an unknown account, and so does `007` for account 7.
    const isTheirs = owner?.picture === pictureAddress(accountId, name);
    return isTheirs ? files.send(db, reply, name) : reply.code(404).send();
  });
}
