/*
 * Takes an enquiry from a visitor, stores it and mails it to the administrators of the operator's
 * organisation. The checks run first: the fields, whether mail can be sent, and whether anybody
 * would receive it. Only then does one transaction write the row and post a mail for each
 * recipient, so a failure there keeps neither.
 */
import { randomBytes } from "node:crypto";
import { and, eq, inArray, ne } from "drizzle-orm";
import type { RequestOf } from "../../contract/endpoint";
import type { signUp } from "../../contract/sign-up";
import { validMailbox } from "../core/contact";
import type { Db } from "../core/database";
import { post } from "../core/outbox";
import { notFound, Refusal } from "../core/refusal";
import { oneLine } from "../core/text";
import { assertCanMail } from "../credentials/shared";
import type { PublicCall } from "../requests/endpoints";
import { account } from "../tables/people";
import { enquiry } from "../tables/sign-up";
import { required } from "./applicant";

type Sent = RequestOf<typeof signUp.restAccountWsUrl.saveUpdateUserAccountDetails>;

/** 53 bits: the most that a JSON number holds exactly. */
const randomId = () => Number(randomBytes(8).readBigUInt64BE() >> 11n) || 1;

const fieldsOf = ({ voxtrelEnquiry: sent }: Sent) => ({
  name: required(sent.userName, "Please enter your name.", "createaccount_validusername"),
  position: required(sent.userPosition, "Please enter your position.", "createaccount_validposition"),
  email: validMailbox(sent.userEmailId),
  phone: oneLine(sent.userPhoneNumber),
  company: required(sent.schoolName, "Please enter your company name.", "createaccount_validschoolname"),
  location: oneLine(sent.schoolAddres),
});

/** The addresses of the administrators in the operator's own organisation. */
async function operatorAddresses(db: Db): Promise<string[]> {
  const isAdministrator = and(eq(account.isAdmin, true), eq(account.active, true));
  // This is not awaited: it becomes a subquery of the next select. An organisation counts once one
  // active administrator in it is an operator, and then its other active administrators get the
  // mail as well.
  const operating = db
    .select({ id: account.clientId })
    .from(account)
    .where(and(isAdministrator, eq(account.isOperator, true)));
  const found = await db
    .select({ emailId: account.emailId })
    .from(account)
    .where(and(isAdministrator, inArray(account.clientId, operating), ne(account.emailId, "")));
  // The SQL comparison with ne has dropped null addresses already; the fallback to an empty list
  // narrows the type to string.
  return found.flatMap(({ emailId }) => emailId ?? []);
}

/** No screen lists enquiries, so one that cannot be mailed is refused. */
export async function saveUpdateUserAccountDetails({ db, body, service }: PublicCall<Sent>) {
  const fields = fieldsOf(body);
  assertCanMail(service.config);
  const recipients = await operatorAddresses(db);
  // This must stay ahead of the transaction, so that an enquiry nobody would read leaves no row.
  if (recipients.length === 0)
    throw new Refusal(205, "Nobody receives inquiries at the moment.", { messageKey: "signUp_noRecipient" });
  const knownId = body.voxtrelEnquiry.voxtrelEnquiryId;
  // A missing id or 0 means a new enquiry. randomId replaces a drawn 0 by 1, so an id handed out
  // here is never mistaken for a missing one when the page sends it back.
  const id = knownId || randomId();
  // Empty optional fields get no line: without a phone number, "company: ..." follows directly on
  // "email: ...".
  const lines = Object.entries(fields).flatMap(([field, value]) => (value ? `${field}: ${value}` : []));
  const text = `A visitor asks for their company to be enrolled. Nothing below is verified.\n\n${lines.join("\n")}`;
  await db.transaction(async (tx) => {
    const stored = await (knownId
      ? tx.update(enquiry).set(fields).where(eq(enquiry.id, id)).returning()
      : tx
          .insert(enquiry)
          .values({ id, ...fields })
          .returning());
    // Only the update can come back empty, when no row has the id that was sent. Throwing here
    // ends the transaction before any mail is posted.
    if (stored.length === 0) throw notFound();
    for (const recipient of recipients)
      await post(
        tx,
        { channel: "email", recipient, subject: `Enquiry from ${fields.company}`, body: text },
        { from: null, replyTo: fields.email },
      );
  });
  return { voxtrelEnquiryId: id };
}
