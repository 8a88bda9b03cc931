import { sql } from "drizzle-orm";
import type { Request } from "../../contract/subjects";
import type { Config } from "../core/config";
import type { Db } from "../core/database";
import { assertRoom } from "../core/list-limit";
import { canSend } from "../core/outbox";
import { notAllowed, Refusal } from "../core/refusal";
import { oneLine } from "../core/text";
import { languages } from "../reference/languages";
import type { Caller } from "../requests/caller";
import { ALL, administeredRow, changeOwn } from "../requests/scope";
import { addSampleSurvey } from "../survey/shared";
import { project } from "../tables/clients";
import { createOrganisation, createProject } from "./organisation";
import { countries, timeZones } from "./places";
import * as queries from "./queries";

/** A project whose settings the caller may change: one of the own client, or any for the operator. */
export const administeredProject = (db: Db, caller: Caller, projectId: number) =>
  administeredRow(db, caller, project, projectId);

async function knownTimeZone(db: Db, name: string): Promise<string> {
  // The database counts days in this zone too, and may know fewer names than the runtime.
  const isKnown =
    timeZones().some((zone) => zone.timeZoneId === name) && (await queries.knowsTimeZone(db, name));
  if (!isKnown) throw new Refusal(400, "This time zone is unknown.");
  return name;
}

function knownCountry(countryId: number) {
  const country = countryId === ALL ? null : countries.find((known) => known.countryId === countryId)?.code;
  if (country === undefined) throw new Refusal(400, "This country is unknown.");
  return country;
}

function knownLanguage(languageId: number) {
  if (languageId !== ALL && !languages.some(({ id }) => id === languageId))
    throw new Refusal(400, "This language is unknown.");
  return languageId === ALL ? null : languageId;
}

/** What is not sent stays as it is. */
export async function saveClientPlace(
  db: Db,
  clientId: number,
  { countryId, languageId }: { countryId?: number; languageId?: number },
) {
  await queries.updateClient(db, clientId, {
    // The id is among them, since a form may have changed nothing.
    id: clientId,
    country: countryId === undefined ? undefined : knownCountry(countryId),
    languageId: languageId === undefined ? undefined : knownLanguage(languageId),
  });
}

type Flags = Partial<Record<"otpAuthFlag" | "escaltionFlag" | "surveyFlag" | "junkEmailFlag", "Y" | "N">>;

function projectFlags(config: Config, flags: Flags, asksCodeAlready = false) {
  if (flags.otpAuthFlag === "Y" && !asksCodeAlready && !canSend(config, "email") && !canSend(config, "sms"))
    throw new Refusal(
      400,
      "This service cannot send mails or text messages, so nobody could sign in with a one-time password.",
    );
  const isOn = (value?: string) => (value === undefined ? undefined : value === "Y");
  return {
    asksOneTimeCode: isOn(flags.otpAuthFlag),
    mailsEscalations: isOn(flags.escaltionFlag),
    hasSurvey: isOn(flags.surveyFlag),
    sendsJunkMail: isOn(flags.junkEmailFlag),
  };
}

export async function saveProjectSettings(
  db: Db,
  config: Config,
  caller: Caller,
  body: Flags & { projectId: number; timeZoneId?: string },
) {
  const stored = await administeredProject(db, caller, body.projectId);
  // The stored zone may have left the list since.
  const { timeZoneId } = body;
  const isStored = timeZoneId === undefined || timeZoneId === stored.timeZone;
  const timeZone = isStored ? timeZoneId : await knownTimeZone(db, timeZoneId);
  const flags = projectFlags(config, body, stored.asksOneTimeCode);
  await db.transaction(async (tx) => {
    await changeOwn(tx, project, stored, { timeZone, ...flags });
    if (config.demo && flags.hasSurvey) await addSampleSurvey(tx, stored.id);
  });
}

type NewProject = Request<"restAdminWsUrl", "saveClientProject"> & {
  country: number;
  language: number;
  isSingleReporting?: "Y" | "N";
};

const taken = (what: string, messageKey: string) => new Refusal(297, `${what} Exist.`, { messageKey });

/** Founds a client with its first project, or adds a project to a client, which keeps its type, country and language. */
export async function saveClientProject(
  db: Db,
  config: Config,
  caller: Caller,
  body: NewProject,
  registerType: "SFTP" | "INV",
) {
  const [code = "", name = "", projectCode = "", projectName = ""] = [
    body.clientcode,
    body.clientname,
    body.projectcode,
    body.projectname,
  ].map(oneLine);
  if (![code, name, projectCode, projectName].every(Boolean))
    throw new Refusal(400, "Codes and names must not be empty.");
  if (!/^\d{3,20}$/.test(body.emergencyContactNumber))
    throw new Refusal(400, "Please enter a valid contact number", { messageKey: "emergencyContactNo_error" });
  const place = { country: knownCountry(body.country), languageId: knownLanguage(body.language) };
  const values = {
    code: projectCode,
    name: projectName,
    emergencyNumber: body.emergencyContactNumber,
    timeZone: await knownTimeZone(db, body.timeZoneId),
    isSingleReporting: body.isSingleReporting !== "N",
    ...projectFlags(config, body),
  };
  return db.transaction(async (tx) => {
    // Two saves at once must not both find a name free.
    await tx.execute(sql`select pg_advisory_xact_lock(hashtext('client and project names'))`);
    const owner = await queries.clientByCode(tx, code);
    if (!caller.isOperator && owner?.id !== caller.clientId) throw notAllowed();
    // Somebody who meant to found a client must not add a project to another one that has just taken the code.
    if (owner && oneLine(owner.name) !== name) throw taken("Client Code", "clien_project_existccode");
    if (!owner && (await queries.isTaken(tx, "clientname", name)))
      throw taken("Client Name", "clien_project_existcname");
    if (await queries.isTaken(tx, "projectcode", projectCode, owner?.id))
      throw taken("Company Code", "clien_project_existpcode");
    if (await queries.isTaken(tx, "projectname", projectName, owner?.id))
      throw taken("Company Name", "clien_project_existpname");
    if (owner) {
      await assertRoom(tx, project.clientId, owner.id);
      await createProject(tx, owner, values);
    } else await createOrganisation(tx, { code, name, registerType, isReleased: true, ...place }, values);
    return { clientName: owner?.name ?? name, projectName };
  });
}
