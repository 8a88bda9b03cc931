/*
 * Creates two demo organisations with their projects, people and reporting lines. The arrays at
 * the top are plain data linked by fixed ids; addOrganisation walks them in order of dependence:
 * projects first, then the people who belong to them, then the rows that name accounts. The
 * accounts share the one password hash passed in.
 */
import { sql } from "drizzle-orm";
import { createOrganisation, createProject } from "../clients/shared";
import type { Db } from "../core/database";
import { mapsLogin } from "../geo/shared";
import { createMember, type UserTypeCode } from "../people/shared";
import { externalIdentity } from "../tables/identity";
import { menuEntry, role, roleMenu } from "../tables/menus";
import { type account, reportsTo } from "../tables/people";

/**
 * Projects refer to these ids, and so does the choice of mail domain below, which tests for 11.
 */
const clients = [
  {
    id: 11,
    name: "Norvale Stakeholder",
    code: "NORVALE",
    regType: "I",
    registerType: "INV" as const,
    country: "GB",
    languageId: 1,
  },
  {
    id: 12,
    name: "KESTRIN Services Ltd",
    // The help's documents know this organisation by its exact code.
    code: "Kestrin Services Ltd",
    regType: "I",
    registerType: "SFTP" as const,
    country: "GB",
    languageId: 1,
  },
];
/**
 * The order matters: the first project listed for a client is created together with the
 * organisation, here 21 and 23. hasSurvey and asksOneTimeCode are passed on with the rest of the
 * line.
 */
const projects = [
  { id: 21, clientId: 11, code: "NVHO", name: "Norvale Head Office" },
  { id: 22, clientId: 11, code: "NVHP", name: "Norvale Harbour Plant" },
  { id: 23, clientId: 12, code: "KSSV", name: "KESTRIN Services" },
  { id: 24, clientId: 12, code: "KSTC", name: "KESTRIN Training Centre", hasSurvey: true },
  { id: 25, clientId: 12, code: "KSNS", name: "KESTRIN Night Shift", asksOneTimeCode: true },
];

interface Member {
  id: number;
  loginName: string;
  name: [first: string, last: string];
  type: UserTypeCode;
  /**
   * At least one, because the first project decides the person's client and mail domain.
   */
  projects: [number, ...number[]];
  /**
   * Account columns that differ from the usual ones. They are spread last in addOrganisation and
   * so win over the values set there.
   */
  more?: Partial<typeof account.$inferInsert>;
}

/**
 * Ids are given by hand because the reporting lines below name people by them; they must differ
 * from those of the colleagues.
 */
const members: Member[] = [
  { id: 101, loginName: "reporter", name: ["Mara", "Lindqvist"], type: "ST", projects: [21] },
  { id: 102, loginName: "reporter2", name: ["Tobias", "Okafor"], type: "ST", projects: [21] },
  { id: 103, loginName: "manager", name: ["Helen", "Brandt"], type: "HM", projects: [21, 22] },
  { id: 104, loginName: "teamlead", name: ["Jonas", "Petrov"], type: "TH", projects: [21] },
  {
    id: 105,
    loginName: "admin",
    name: ["Priya", "Nair"],
    type: "HM",
    projects: [21, 22],
    more: { isAdmin: true, isOperator: true, isSupervisor: true },
  },
  {
    id: 106,
    loginName: "stakeholder",
    name: ["Erik", "Solberg"],
    type: "ST",
    projects: [21],
    more: { isStakeholder: true },
  },
  {
    id: 107,
    loginName: "stakeholder.lead",
    name: ["Clara", "Jensen"],
    type: "TH",
    projects: [21],
    more: { isStakeholder: true },
  },
  { id: 111, loginName: "manager.k", name: ["Ines", "Carvalho"], type: "HM", projects: [23] },
  {
    id: 118,
    loginName: "admin.k",
    name: ["Oskar", "Lund"],
    type: "HM",
    projects: [23, 24, 25],
    more: { isAdmin: true },
  },
  { id: 112, loginName: "reporter.k", name: ["Daniel", "Weiss"], type: "ST", projects: [23] },
  {
    id: 119,
    loginName: "stakeholder.k",
    name: ["Ravi", "Menon"],
    type: "ST",
    projects: [23],
    more: { isStakeholder: true },
  },
  { id: 113, loginName: "survey", name: ["Noor", "de Vries"], type: "HM", projects: [24] },
  // Each of these has an extra step or a refusal at sign-in.
  {
    id: 114,
    loginName: "code.k",
    name: ["Amara", "Haddad"],
    type: "ST",
    projects: [25],
    more: { notificationMobile: "+44 (20) 7946-0958" },
  },
  { id: 117, loginName: "code2.k", name: ["Henk", "Visser"], type: "HM", projects: [25] },
  {
    id: 115,
    loginName: "expired.k",
    name: ["Samuel", "Adeyemi"],
    type: "ST",
    projects: [23],
    more: { passwordExpiresAt: new Date("2024-01-01") },
  },
  {
    id: 116,
    loginName: "refused.k",
    name: ["Lucia", "Moretti"],
    type: "ST",
    projects: [23],
    more: { directoryRefusal: "775" },
  },
];

/**
 * Leaves out the colleagues, though they get accounts with the same password hash.
 */
export const demoLogins = [...members.map((m) => m.loginName), mapsLogin];

/** They write most of the concerns. */
const colleagues: Member[] = [
  { id: 121, loginName: "aisha", name: ["Aisha", "Rahman"], type: "ST", projects: [22] },
  { id: 122, loginName: "pavel", name: ["Pavel", "Novak"], type: "ST", projects: [22] },
  { id: 123, loginName: "greta", name: ["Greta", "Holm"], type: "ST", projects: [21] },
  { id: 124, loginName: "samuel", name: ["Samuel", "Ortiz"], type: "ST", projects: [22] },
  { id: 125, loginName: "lena", name: ["Lena", "Fischer"], type: "ST", projects: [21] },
  { id: 131, loginName: "noor", name: ["Noor", "de Vries"], type: "ST", projects: [23] },
];

/** Managers get it only where their role is given it. */
const addOlderInbox = (db: Db, clientId: number) =>
  db.execute(sql`
    insert into ${roleMenu} (role_id, menu_id)
    select r.id, unnest(array[inbox.parent_id, inbox.id]) from ${role} r join ${menuEntry} inbox on inbox.page_name = 'worklist'
    where r.client_id = ${clientId} and r.built_in = 'manager'`);

/** A small invented organisation and its sister, so that a first start shows something. */
export async function addOrganisation(db: Db, passwordHash: string) {
  for (const client of clients)
    for (const [i, project] of projects.filter((p) => p.clientId === client.id).entries()) {
      // The group id is the project's plus 10, so project 21 gets group 31.
      const values = { ...project, group: { id: project.id + 10 } };
      const owner = { ...client, isReleased: true };
      // Each call is awaited, so the organisation is made before its further projects. For client
      // 12, createOrganisation takes project 23, and createProject takes 24 and 25.
      await (i === 0 ? createOrganisation : createProject)(db, owner, values);
    }
  for (const { id, loginName, name, type, projects: projectIds, more } of [...members, ...colleagues]) {
    // Projects [21, 22] give client 11. A first project missing from the list would give 0, which
    // is no client here.
    const clientId = projects.find((p) => p.id === projectIds[0])?.clientId ?? 0;
    const emailId = `${loginName}@${clientId === 11 ? "norvale.example" : "kestrin.example"}`;
    await createMember(db, {
      clientId,
      projectIds,
      userTypeCode: type,
      // They have reported and answered: a corrected address must not invite them anew.
      account: {
        id,
        loginName,
        emailId,
        provedEmail: emailId,
        passwordHash,
        firstSignInAt: new Date(),
        ...more,
      },
      person: { firstName: name[0], lastName: name[1] },
    });
  }
  await db.insert(externalIdentity).values(
    [...members, ...colleagues].map(({ id, loginName }) => ({
      subject: `hr-portal:${loginName}`,
      accountId: id,
    })),
  );
  // Only client 12 gets the older inbox. The statement looks up the built-in manager roles that
  // exist by now and adds two menu rows for each, the inbox and its parent; without such a role it
  // adds nothing and raises no error.
  await addOlderInbox(db, 12);
  // Two levels: 105 has 103 below, and 103 has 104 and 107.
  await db.insert(reportsTo).values([
    { managerId: 103, accountId: 104 },
    { managerId: 103, accountId: 107 },
    { managerId: 105, accountId: 103 },
  ]);
}
