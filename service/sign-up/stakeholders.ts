/*
 * Signs somebody up as a stakeholder of an existing company. The form is turned into account
 * records first; then the person is either admitted at once, if this browser has proved the
 * mailbox, or mailed a link that completes the sign-up.
 */
import { eq } from "drizzle-orm";
import { defaultClientName } from "../../contract/built-in-clients";
import type { RequestOf } from "../../contract/endpoint";
import type { signUp } from "../../contract/sign-up";
import type { Db } from "../core/database";
import { Refusal } from "../core/refusal";
import { admit, companyToJoin, registerByMail, spendMailboxProof } from "../credentials/shared";
import type { PublicCall } from "../requests/endpoints";
import { account } from "../tables/people";
import { applicantOf, hashSignUpPassword, recordsOf } from "./applicant";
import { isClientNamed } from "./founding";

export const companyOfClientCode = (db: Db, code: string, projectId?: number) =>
  companyToJoin(db, isClientNamed(code), projectId);

type SignUp = RequestOf<typeof signUp.restConfigurationWsUrl.savePoiStakeHolder>;

export async function savePoiStakeHolder({ db, body, request, service: { config } }: PublicCall<SignUp>) {
  // The default stands in only for a missing code. An empty one is looked up like any other and
  // ends in the 404 below.
  const { vclientCode = defaultClientName, poi, languageId } = body;
  const company = await companyOfClientCode(db, vclientCode, body.projectId);
  if (!company)
    throw new Refusal(404, "This link leads to no organization. Please ask for a new link.", {
      messageKey: "signUp_unknownClient",
    });
  const applicant = await applicantOf(db, { ...poi, emailId: poi.email, mobile: poi.cellPhone, languageId });
  const form = {
    clientId: company.client.id,
    projectId: company.project.id,
    ...recordsOf(applicant, { isStakeholder: true }),
  };
  const organisation = company.client.name;
  // Without a password there is nothing to admit with, so the mailed link has to let the person
  // choose one.
  if (poi.userLoginPassword === undefined) {
    await registerByMail(db, config, form, { organisation });
    return {};
  }
  const passwordHash = await hashSignUpPassword(config, poi.userLoginPassword, applicant.emailId);
  // Spending the proof and creating the account succeed or fail together: if `admit` throws, the
  // rollback leaves the proof unspent for another try.
  const isActive = await db.transaction(async (tx) => {
    if (!(await spendMailboxProof(tx, request, applicant.emailId))) return false;
    const accountId = await admit(tx, form);
    await tx.update(account).set({ passwordHash }).where(eq(account.id, accountId));
    return true;
  });
  if (!isActive) await registerByMail(db, config, form, { organisation, passwordHash });
  return { awaitsLink: !isActive };
}
