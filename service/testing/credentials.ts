/*
 * Gets tests past the steps that depend on mail: it reads codes, passwords and invitation links
 * from the outbox table and sends them back through a browser. The browser matters, since the
 * proof of a mailbox stays with its cookies. `addReporter` takes the short way and writes a proved
 * account straight to the database.
 */
import { randomBytes } from "node:crypto";
import { and, desc, eq } from "drizzle-orm";
import { endpointPath } from "../../contract/roots";
import { hashPassword } from "../identity/passwords";
import { createMember, type NewMember } from "../people/shared";
import { outbox } from "../tables/outbox";
import { openBrowser } from "./browser";
import type { TestService } from "./service";

type Browser = ReturnType<typeof openBrowser>;

export const registrationPath = endpointPath("registrationWsUrl");

/** The bodies of the mails to an address, the newest first. */
export async function mailsTo({ db }: Pick<TestService, "db">, address: string): Promise<string[]> {
  const mails = await db
    .select()
    .from(outbox)
    .where(and(eq(outbox.channel, "email"), eq(outbox.recipient, address)))
    .orderBy(desc(outbox.id));
  return mails.map((mail) => mail.body);
}

/**
 * Reads the newest mail only, and takes the first five digits that stand alone; a longer number
 * doesn't match. Without a mail or a code it gives undefined.
 */
export const mailedCode = async (service: Pick<TestService, "db">, address: string) =>
  /\b\d{5}\b/.exec((await mailsTo(service, address))[0] ?? "")?.[0];

/**
 * The password must fill a line of its own with exactly twelve letters, digits or underscores, so
 * that words within a sentence don't match.
 */
export const mailedPassword = async (service: TestService, address: string) =>
  /^\w{12}$/m.exec((await mailsTo(service, address))[0] ?? "")?.[0];

/** Asks for a code under `name` and types in what came to `address`: the browser then holds the proof. */
export async function proveMailbox(
  service: Pick<TestService, "db">,
  browser: Browser,
  name: string,
  address = name,
) {
  // A `name` that differs from `address` is sent as a plain name, and the mail is then looked for
  // at `address`.
  const asked = { emailId: name, isAddress: name === address };
  const { otpDetails } = await browser(`${registrationPath}sendotpservice`, asked);
  // The outbox is searched by exact text, so the address is brought to trimmed lower case first.
  // This has to follow the request above, which causes the mail.
  const otp = await mailedCode(service, address.trim().toLowerCase());
  const request = { emailOrPhoneNumber: name, transactionId: otpDetails.transactionId, otp };
  const answer = await browser(`${registrationPath}validateotpservice`, request);
  if (!answer.otpDetails?.flag) throw new Error(`${address} could not be proved.`);
}

/** The newest link by which somebody chooses a password. */
export async function invitationTo(service: Pick<TestService, "db">, address: string): Promise<string> {
  // Joined newest first, so the first match is the newest link, even where later mails without a
  // link have come since.
  const mails = (await mailsTo(service, address)).join("\n");
  return /\?invitation=([\w-]+)/.exec(mails)?.[1] ?? "none";
}

/** Opens that link and chooses the password. */
export async function chooseByLink(service: TestService, address: string, newPassword: string) {
  const browser = openBrowser(service.app);
  const invitation = await invitationTo(service, address);
  const opened = await browser("openInvitation", { invitation });
  const chosen = { accountId: opened.accountId, invitation, newPassword, confirmPassword: newPassword };
  // The password is sent only if the link opened. Otherwise the answer to the opening goes on to
  // the check below, and its message ends up in the error.
  const answer = opened.responseCode === 100 ? await browser("chooseFirstPassword", chosen) : opened;
  if (answer.responseCode !== 100) throw new Error(`${address}: ${answer.responseMessage}`);
}

/** A reporter of the test's own, with a proved address and the password "first-secret". */
export async function addReporter(
  { db }: TestService,
  more: Partial<NewMember["account"]> = {},
  place = { clientId: 11, projectId: 21 },
) {
  // Random, so that tests which share a database don't collide on the name.
  const loginName = `person-${randomBytes(4).toString("hex")}`;
  // With `emailId: null` the proved address and the returned one are empty, while the account
  // itself gets the null, because `more` is spread last.
  const emailId = more.emailId === null ? "" : (more.emailId ?? `${loginName}@mail.example`);
  const { accountId } = await createMember(db, {
    clientId: place.clientId,
    projectIds: [place.projectId],
    userTypeCode: "ST",
    account: {
      loginName,
      emailId,
      provedEmail: emailId,
      passwordHash: await hashPassword("first-secret"),
      ...more,
    },
    person: { firstName: "Ada", lastName: "Quinn" },
  });
  return { accountId, loginName, emailId };
}
