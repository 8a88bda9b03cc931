/*
 * Turns a kind of mail and its values into subject and body in the reader's language, and hands
 * them to the outbox through the caller's transaction. Callers ask `assertCanMail` first, so that
 * they refuse before they have stored anything.
 */
import type { Config } from "../core/config";
import type { Db } from "../core/database";
import { canSend, type Message, post, type Sending } from "../core/outbox";
import { Refusal } from "../core/refusal";
import { screenText } from "../core/screen-texts";
import { type UserTypeCode, whereToLook } from "../people/shared";

/** The label keys of subject and body. */
const mails = {
  code: ["default_otp_description", "otp_mail"],
  password: ["credentials_passwordSubject", "credentials_passwordMail"],
  loginName: ["credentials_nameSubject", "credentials_nameMail"],
  activation: ["signUp_activationSubject", "signUp_activationMail"],
} as const;

interface Mail extends Pick<Sending, "from" | "expiresAt" | "isOfForm"> {
  to: string;
  channel?: Message["channel"];
  languageId?: number;
  values: Record<string, string>;
  /** In somebody's first mail, what the person becomes. */
  welcomes?: UserTypeCode;
}

export async function postMail(tx: Db, kind: keyof typeof mails, mail: Mail) {
  // What is not named here, such as `from` and `expiresAt`, goes on to `post` unchanged.
  const { to, channel = "email", languageId = 1, values, welcomes, ...sending } = mail;
  const [subjectKey, bodyKey] = mails[kind];
  const subject = await screenText(tx, languageId, subjectKey, "Quorvane");
  // The values go along twice: by name, and joined in the order in which the caller wrote them, so
  // name, password and link give three lines.
  const body = [await screenText(tx, languageId, bodyKey, Object.values(values).join("\n"), values)];
  if (welcomes) body.push(await whereToLook(tx, languageId, welcomes));
  await post(tx, { channel, recipient: to, subject, body: body.join("\n\n") }, sending);
}

export function assertCanMail(config: Config, more = {}) {
  if (!canSend(config, "email"))
    throw new Refusal(205, "Email service is down, please contact to administrator.", {
      messageKey: "emailServiceDown",
      ...more,
    });
}
