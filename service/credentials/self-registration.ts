import { and, asc, eq, like } from "drizzle-orm";
import type { credentials } from "../../contract/credentials";
import type { RequestOf } from "../../contract/endpoint";
import type { Config } from "../core/config";
import { validMailbox, validPhone } from "../core/contact";
import type { Db } from "../core/database";
import { notFound, Refusal } from "../core/refusal";
import { isEntered } from "../identity/named-accounts";
import {
  addressTaken,
  createMember,
  departmentChoices,
  isCodeConflict,
  isOpenToStrangers,
  superiorChoices,
  userTypeIds,
  validNames,
} from "../people/shared";
import type { PublicCall } from "../requests/endpoints";
import { noteRegistration, registeredBefore } from "../requests/idempotency";
import { client, project } from "../tables/clients";
import { knownLanguage } from "./accounts";
import { registerByMail } from "./mailed-registration";
import { assertOwnIdentityServer } from "./passwords";

const regions = ["Europe", "America"];

const openProjects = (db: Db, config: Config, which: ReturnType<typeof and>) =>
  db
    .select({ projectId: project.id, projectName: project.name, clientId: client.id })
    .from(project)
    .innerJoin(client, eq(client.id, project.clientId))
    .where(and(isOpenToStrangers(config), eq(project.active, true), which))
    .orderBy(asc(project.name));

export async function getAllProjectNames({ db, body, service }: PublicCall<{ continent: string }>) {
  if (!regions.includes(body.continent)) return { projects: [] };
  return { projects: await openProjects(db, service.config, like(project.timeZone, `${body.continent}/%`)) };
}

type Registration = RequestOf<typeof credentials.restConfigurationWsUrl.registerUser>;

/** Department and superiors, if they are among those that the form was offered. Strangers become reporters only. */
async function placeOf(db: Db, { clientId, poi }: Registration) {
  const departments = (await departmentChoices(db, clientId, 1)).map(({ key }) => key);
  const hasDepartment = departments.length === 0 || departments.includes(poi.classId);
  if (!hasDepartment || poi.grade !== String(userTypeIds.ST))
    throw new Refusal(203, "Please select grade and department.");
  const superiors = (await superiorChoices(db, clientId)).map(({ key }) => key);
  const chosen = [...new Set(poi.reportToStr.split(",").map((key) => key.trim()))];
  if (!chosen.every((key) => superiors.includes(key)))
    throw new Refusal(400, "Please select Report To", { messageKey: "select_report_to" });
  return { departmentId: departments.length > 0 ? Number(poi.classId) : null, reportsTo: chosen.map(Number) };
}

const personOf = ({ poi }: Registration) => ({
  ...validNames(poi),
  gender: poi.gender,
  address1: poi.address1.trim(),
  employeeCode: poi.employeeCode.trim() || null,
});

/** Pages only ask whether there is an id. The real one would tell whether the address had an account before. */
const registered = { poiID: 1 };

/** The password goes by mail, so only the owner of the address gets in. */
export async function registerUser({ db, body, request, service: { config } }: PublicCall<Registration>) {
  assertOwnIdentityServer(config);
  const { clientId, projectId, poi } = body;
  const [open] = await openProjects(db, config, and(eq(project.id, projectId), eq(client.id, clientId)));
  if (!open) throw notFound();
  const { departmentId, reportsTo } = await placeOf(db, body);
  const emailId = validMailbox(poi.email);
  if (await registeredBefore(db, request, emailId)) return registered;
  if (await isEntered(db, emailId, { within: clientId })) throw addressTaken();
  const account = {
    loginName: emailId,
    emailId,
    isSelfRegistered: true,
    notificationMobile: validPhone(poi.cellPhone),
    hasOthersMobile: true,
    languageId: await knownLanguage(db, poi.languageId),
  };
  const person = { ...personOf(body), departmentId };
  try {
    return await db.transaction(async (tx) => {
      const member = {
        clientId,
        projectIds: [projectId],
        userTypeCode: "ST",
        account,
        person,
        reportsTo,
      } as const;
      const accountId = await registerByMail(tx, config, { clientId, address: emailId }, () =>
        createMember(tx, { ...member, projectIds: [projectId] }),
      );
      await noteRegistration(tx, request, accountId);
      return registered;
    });
  } catch (error) {
    if (isCodeConflict(error))
      throw new Refusal(400, "Employee code already exists.", { messageKey: "employeeCodeExist" });
    throw error;
  }
}
