import { rawTimeZones } from "@vvo/tzdb";
import { and, sql } from "drizzle-orm";
import { defaultClientName, linkedClientName } from "../../contract/built-in-clients";
import type { RequestOf } from "../../contract/endpoint";
import type { signUp } from "../../contract/sign-up";
import { createOrganisation } from "../clients/shared";
import { brokenUniqueConstraint, type Db } from "../core/database";
import { Refusal } from "../core/refusal";
import { randomCode } from "../core/secrets";
import { oneLine } from "../core/text";
import { requireMailboxProof } from "../credentials/shared";
import { accountsNamed, hasProved, isAt } from "../identity/named-accounts";
import { accountOfOther, createMember, isNamed, ownAccount } from "../people/shared";
import type { PublicCall } from "../requests/endpoints";
import { client } from "../tables/clients";
import { folded } from "../tables/columns";
import { type Applicant, applicantOf, hashSignUpPassword, recordsOf, required } from "./applicant";

const namedCountries = new Map([
  ["India", "IN"],
  ["USA", "US"],
]);

const includes =
  (zone: string) =>
  ({ group }: (typeof rawTimeZones)[number]) =>
    group.includes(zone);

/** The zone of this machine, by the name that administrators choose it by. */
export const localTimeZone = () =>
  rawTimeZones.find(includes(Intl.DateTimeFormat().resolvedOptions().timeZone))?.name ?? "UTC";

/** Administrators change the zone afterwards. */
function placeOf(typed: string, browserZone = "") {
  const country = namedCountries.get(typed) ?? typed;
  if (!/^[A-Z]{2}$/.test(country)) throw new Refusal(400, "This country is unknown.");
  const isBrowsers = includes(browserZone);
  const zones = rawTimeZones.filter(({ countryCode }) => countryCode === country);
  // Kosovo, for one, has no zone under its own letters.
  const zone = zones.find(isBrowsers) ?? zones.at(-1) ?? rawTimeZones.find(isBrowsers);
  return { country, timeZone: zone?.name ?? "UTC" };
}

/**
 * Phones and computers type "St Mary's" with different apostrophes. Older organisations may differ by such signs alone: then
 * the name means the one that is written so.
 */
export function isClientNamed(typed: string) {
  const name = typed.trim();
  return sql`${folded(client.name)} = ${folded(name)} and (lower(${client.name}) = lower(${name})
    or not exists (select from ${client} exact where lower(exact.name) = lower(${name})))`;
}

/** Pages send stakeholders to these by themselves, so nobody founds them. */
const isReserved = (name: string) =>
  [defaultClientName, linkedClientName].some((reserved) => reserved.toLowerCase() === name.toLowerCase());

export async function isCompanyTaken(db: Db, typed: string): Promise<boolean> {
  const name = oneLine(typed);
  if (isReserved(name)) return true;
  return (await db.$count(client, isClientNamed(name))) > 0;
}

export const companyNameOf = (typed: string) =>
  required(typed, "Please enter Company Name", "createaccount_validschoolname");

const companyTaken = () =>
  new Refusal(204, "Company Name Exist.", { messageKey: "clien_project_existpname" });

interface Organisation {
  name: string;
  regType: string;
  country?: string;
  timeZone: string;
  isReleased?: boolean;
}

/**
 * Makes an organisation that works at once, with the founder as its manager and administrator. The address counts as hers:
 * she has proved it, or stands at the service's own machine.
 */
export async function foundOrganisation(
  tx: Db,
  { name, regType, country, timeZone, isReleased }: Organisation,
  founder: Applicant,
  passwordHash?: string,
) {
  if ((await tx.$count(client, isClientNamed(name))) > 0) throw companyTaken();
  try {
    const code = randomCode();
    const { clientId, projectId } = await createOrganisation(
      tx,
      { name, code, regType, registerType: "INV", country, languageId: founder.languageId, isReleased },
      { name, code, timeZone },
    );
    return await createMember(tx, {
      clientId,
      projectIds: [projectId],
      userTypeCode: "HM",
      ...recordsOf(founder, { passwordHash, provedEmail: founder.emailId, isAdmin: true }),
    });
  } catch (error) {
    throw brokenUniqueConstraint(error)?.startsWith("client_name") ? companyTaken() : error;
  }
}

type Founder = { emailId: string; firstName?: string; lastName?: string };

/** The way on where the address has an account already, in any organisation. Only for whoever has proved it. */
export async function accountFound(db: Db, { emailId, firstName = "", lastName = "" }: Founder) {
  const found = await accountsNamed(db, emailId, and(isAt(emailId), hasProved(emailId)));
  if (found.some((one) => isNamed(one, { firstName, lastName }))) return ownAccount();
  return found[0] && accountOfOther(found[0]);
}

type Registration = RequestOf<typeof signUp.registrationWsUrl.register>;

export async function register({ db, body, request, service }: PublicCall<Registration>) {
  const name = companyNameOf(body.companyName);
  if (isReserved(name)) throw companyTaken();
  const place = placeOf(body.country, body.timeZone);
  const founder = await applicantOf(db, { ...body, mobile: String(body.mobileNumber) });
  const passwordHash = await hashSignUpPassword(service.config, body.password, founder.emailId);
  await db.transaction(async (tx) => {
    await requireMailboxProof(tx, request, founder.emailId);
    const taken = await accountFound(tx, founder);
    if (taken) throw taken;
    const organisation = { name, regType: body.registerType, ...place };
    await foundOrganisation(tx, organisation, founder, passwordHash);
  });
  return { responseCode: 201, responseMessage: "Registered" };
}
