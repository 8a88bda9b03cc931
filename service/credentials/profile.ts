import { and, eq } from "drizzle-orm";
import type { FastifyInstance } from "fastify";
import type { credentials } from "../../contract/credentials";
import type { RequestOf } from "../../contract/endpoint";
import { picturesPath } from "../../contract/roots";
import { validMailbox, validPhone } from "../core/contact";
import { type Db, single } from "../core/database";
import { type Limit, rateLimit } from "../core/rate-limit";
import { changeAddress, isNameConflict } from "../people/shared";
import { findCaller } from "../requests/access";
import { assertSamePerson } from "../requests/caller";
import type { Call, Service } from "../requests/endpoints";
import { attachment } from "../tables/files";
import { account } from "../tables/people";
import { foldName } from "./accounts";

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
  const oldName = picture?.split(pictureAddress(accountId, ""))[1] ?? "";
  return (await tx.select().from(attachment).where(eq(attachment.storedName, oldName)))[0]?.id;
}

type Details = RequestOf<typeof credentials.restAdminWsUrl.updateUserDetails>;

export async function updateUserDetails({ db, caller, body, request, service }: Call<Details>) {
  assertSamePerson(caller, body.userId);
  const own = eq(account.id, caller.userId);
  const { emailId, notificationMobile: stored } = single(await db.select().from(account).where(own));
  const address = validMailbox(body.emailId);
  const notificationMobile = validPhone(body.notificationMobile, stored);
  if (foldName(address) !== foldName(emailId ?? "")) await rateLimit(db, caller.userId, addressChanges);
  const data = request.attachment ?? body.imageData;
  const file = data?.length ? { data, name: "picture", picturesOnly: true } : undefined;
  try {
    const replaced = await service.files.during(db, file, (attach) =>
      db.transaction(async (tx) => {
        await changeAddress(tx, caller.userId, address, "owner");
        await tx.update(account).set({ notificationMobile }).where(own);
        const attachmentId = await attach(tx);
        return attachmentId && replacePicture(tx, caller.userId, attachmentId);
      }),
    );
    if (replaced) await service.files.remove(db, replaced);
  } catch (error) {
    if (!isNameConflict(error)) throw error;
    return { userNameResult: true, emailIdResult: false, updateResult: false };
  }
  return { userNameResult: true, emailIdResult: true, updateResult: true };
}

/** For the people of the same organisation. An `img` sends no token, so the session cookie decides. */
export function serveProfilePictures(app: FastifyInstance, service: Service) {
  const { db, files } = service;
  const url = pictureAddress(":accountId(^\\d{1,9}$)", ":name");
  app.get<{ Params: { accountId: string; name: string } }>(url, async (request, reply) => {
    const { accountId, name } = request.params;
    const caller = await findCaller(service, request);
    if (!caller) return reply.code(404).send();
    const [owner] = await db
      .select({ picture: account.picture })
      .from(account)
      .where(and(eq(account.id, Number(accountId)), eq(account.clientId, caller.clientId)));
    const isTheirs = owner?.picture === pictureAddress(accountId, name);
    return isTheirs ? files.send(db, reply, name) : reply.code(404).send();
  });
}
