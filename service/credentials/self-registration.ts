/*
 * Lets strangers sign up without a code, in organisations that allow it. getAllProjectNames lists
 * the open projects of a region, and registerUser checks the filled-in form against the same query
 * and the offered choices. It makes no account itself: the form goes to registerByMail and waits
 * for its link.
 */
import { and, asc, eq, like } from "drizzle-orm";
import type { credentials } from "../../contract/credentials";
import type { RequestOf } from "../../contract/endpoint";
import type { Config } from "../core/config";
import { validMailbox, validPhone } from "../core/contact";
import type { Db } from "../core/database";
import { notFound, Refusal } from "../core/refusal";
import {
  departmentChoices,
  isOpenToStrangers,
  superiorChoices,
  userTypeIds,
  validNames,
} from "../people/shared";
import type { PublicCall } from "../requests/endpoints";
import { client, project } from "../tables/clients";
import { knownLanguage } from "./accounts";
import { assertCanMail } from "./mails";
import { assertOwnIdentityServer } from "./passwords";
import { registerByMail } from "./registration-by-mail";

/**
 * The regions that may be put into the LIKE pattern below; each is the first part of a time zone
 * name.
 */
const regions = ["Europe", "America"];

/**
 * Both callers go through this query, so a project that is not listed as open cannot be registered
 * for either. The argument which only narrows it further.
 */
const openProjects = (db: Db, config: Config, which: ReturnType<typeof and>) =>
  db
    .select({
      projectId: project.id,
      projectName: project.name,
      clientId: client.id,
      clientName: client.name,
    })
    .from(project)
    .innerJoin(client, eq(client.id, project.clientId))
    .where(and(isOpenToStrangers(config), eq(project.active, true), which))
    .orderBy(asc(project.name));

export async function getAllProjectNames({ db, body, service }: PublicCall<{ continent: string }>) {
  // Keeps wildcards out of the pattern: "%" would otherwise match the projects of all regions.
  if (!regions.includes(body.continent)) return { projects: [] };
  return { projects: await openProjects(db, service.config, like(project.timeZone, `${body.continent}/%`)) };
}

type Registration = RequestOf<typeof credentials.restConfigurationWsUrl.registerUser>;

/** Department and superiors, if they are among those that the form was offered. Strangers become reporters only. */
async function placeOf(db: Db, { clientId, poi }: Registration) {
  const departments = (await departmentChoices(db, clientId, 1)).map(({ key }) => key);
  // An organisation without departments accepts any classId, and the form then stores null as
  // department.
  const hasDepartment = departments.length === 0 || departments.includes(poi.classId);
  if (!hasDepartment || poi.grade !== String(userTypeIds.ST))
    throw new Refusal(203, "Please select grade and department.");
  const superiors = (await superiorChoices(db, clientId)).map(({ key }) => key);
  // Blanks and repeats are dropped, so "111, 111" becomes one superior. A single key that was not
  // offered refuses the whole form.
  const chosen = [...new Set(poi.reportToStr.split(",").map((key) => key.trim()))];
  if (!chosen.every((key) => superiors.includes(key)))
    throw new Refusal(400, "Please select Report To", { messageKey: "select_report_to" });
  return { departmentId: departments.length > 0 ? Number(poi.classId) : null, reportsTo: chosen.map(Number) };
}

/** Pages only ask whether there is an id. The real one would tell whether the address had an account before. */
const registered = { poiID: 1 };

/** A link to choose a password goes by mail, so only the owner of the address gets in. */
export async function registerUser({ db, body, service: { config } }: PublicCall<Registration>) {
  assertOwnIdentityServer(config);
  assertCanMail(config);
  const { clientId, projectId, poi } = body;
  // Project and organisation must belong together and be open; if not, the answer is the same 404.
  const [open] = await openProjects(db, config, and(eq(project.id, projectId), eq(client.id, clientId)));
  if (!open) throw notFound();
  const { departmentId, reportsTo } = await placeOf(db, body);
  const emailId = validMailbox(poi.email);
  const languageId = await knownLanguage(db, poi.languageId);
  const notificationMobile = validPhone(poi.cellPhone);
  const stated = { address1: poi.address1.trim(), statedCode: poi.employeeCode.trim() || null };
  const person = { ...validNames(poi), ...stated, gender: poi.gender, departmentId };
  // The address serves as login name, so there is no separate name that could be taken.
  const account = { loginName: emailId, emailId, notificationMobile, languageId };
  const form = { clientId, projectId, account, person, reportsTo };
  await registerByMail(db, config, form, { organisation: open.clientName });
  return registered;
}
