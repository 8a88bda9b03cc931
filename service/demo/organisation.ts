import type { Db } from "../core/database";
import { roles } from "../reference/menus";
import { accountRole } from "../tables/menus";
import { client, project, projectGroup } from "../tables/organisation";
import { account, accountProject, person, reportsTo } from "../tables/people";
import { realmDomain } from "../tables/sessions";

const clients = [
  { id: 11, name: "Norvale Stakeholder", code: "NORVALE", regType: "I" },
  { id: 12, name: "KESTRIN Services Ltd", code: "KESTRIN", regType: "I" },
];
const projects = [
  { id: 21, clientId: 11, name: "Norvale Head Office" },
  { id: 22, clientId: 11, name: "Norvale Harbour Plant" },
  { id: 23, clientId: 12, name: "KESTRIN Services" },
  { id: 24, clientId: 12, name: "KESTRIN Training Centre", hasSurvey: true },
  { id: 25, clientId: 12, name: "KESTRIN Night Shift", asksOneTimeCode: true },
];

interface Member {
  id: number;
  loginName: string;
  name: [first: string, last: string];
  type: 1 | 2 | 3;
  role: keyof typeof roles;
  projects: number[];
  more?: Partial<typeof account.$inferInsert>;
}

const members: Member[] = [
  { id: 101, loginName: "reporter", name: ["Mara", "Lindqvist"], type: 1, role: "reporter", projects: [21] },
  { id: 102, loginName: "reporter2", name: ["Tobias", "Okafor"], type: 1, role: "reporter", projects: [21] },
  { id: 103, loginName: "manager", name: ["Helen", "Brandt"], type: 3, role: "manager", projects: [21, 22] },
  { id: 104, loginName: "teamlead", name: ["Jonas", "Petrov"], type: 2, role: "teamLead", projects: [21] },
  {
    id: 105,
    loginName: "admin",
    name: ["Priya", "Nair"],
    type: 3,
    role: "administrator",
    projects: [21, 22],
    more: { isAdmin: true, isSupervisor: true },
  },
  {
    id: 106,
    loginName: "stakeholder",
    name: ["Erik", "Solberg"],
    type: 1,
    role: "stakeholder",
    projects: [21],
    more: { isStakeholder: true },
  },
  { id: 111, loginName: "manager.k", name: ["Ines", "Carvalho"], type: 3, role: "manager", projects: [23] },
  { id: 112, loginName: "reporter.k", name: ["Daniel", "Weiss"], type: 1, role: "reporter", projects: [23] },
  { id: 113, loginName: "survey", name: ["Noor", "de Vries"], type: 3, role: "manager", projects: [24] },
  // Each of these meets something on the way in.
  {
    id: 114,
    loginName: "code.k",
    name: ["Amara", "Haddad"],
    type: 1,
    role: "reporter",
    projects: [25],
    more: { notificationMobile: "+44 (20) 7946-0958" },
  },
  { id: 117, loginName: "code2.k", name: ["Henk", "Visser"], type: 3, role: "manager", projects: [25] },
  {
    id: 115,
    loginName: "expired.k",
    name: ["Samuel", "Adeyemi"],
    type: 1,
    role: "reporter",
    projects: [23],
    more: { passwordExpiresAt: new Date("2024-01-01") },
  },
  {
    id: 116,
    loginName: "refused.k",
    name: ["Lucia", "Moretti"],
    type: 1,
    role: "reporter",
    projects: [23],
    more: { directoryRefusal: "775" },
  },
];

export const demoLogins = members.map((m) => m.loginName);

/** They write most of the concerns. */
const colleagues: Member[] = [
  { id: 121, loginName: "aisha", name: ["Aisha", "Rahman"], type: 1, role: "reporter", projects: [22] },
  { id: 122, loginName: "pavel", name: ["Pavel", "Novak"], type: 1, role: "reporter", projects: [22] },
  { id: 123, loginName: "greta", name: ["Greta", "Holm"], type: 1, role: "reporter", projects: [21] },
  { id: 124, loginName: "samuel", name: ["Samuel", "Ortiz"], type: 1, role: "reporter", projects: [22] },
  { id: 125, loginName: "lena", name: ["Lena", "Fischer"], type: 1, role: "reporter", projects: [21] },
  { id: 131, loginName: "noor", name: ["Noor", "de Vries"], type: 1, role: "reporter", projects: [23] },
];

/** A small invented organisation and its sister, so that a first start shows something. */
export async function addOrganisation(db: Db, passwordHash: string) {
  await db.insert(client).values(clients);
  await db.insert(project).values(projects);
  await db
    .insert(projectGroup)
    .values(
      projects.map((p) => ({ id: p.id + 10, projectId: p.id, name: p.name, htmlName: "defaultGeoMap.html" })),
    );
  await db.insert(realmDomain).values({ domain: "norvale.example" }).onConflictDoNothing();
  for (const { id, loginName, name, type, role, projects: open, more } of [...members, ...colleagues]) {
    const [projectId = 0] = open;
    const clientId = projects.find((p) => p.id === projectId)?.clientId ?? 0;
    const mailDomain = clientId === 11 ? "norvale.example" : "kestrin.example";
    await db.insert(account).values({
      id,
      clientId,
      projectId,
      userTypeId: type,
      loginName,
      userName: name.join(" "),
      emailId: `${loginName}@${mailDomain}`,
      passwordHash,
      ...more,
    });
    await db
      .insert(accountProject)
      .values(open.map((p, position) => ({ accountId: id, projectId: p, position })));
    await db
      .insert(person)
      .values({ clientId, projectId, accountId: id, firstName: name[0], lastName: name[1] });
    await db.insert(accountRole).values({ accountId: id, roleId: roles[role] });
  }
  await db.insert(reportsTo).values([
    { managerId: 103, accountId: 104 },
    { managerId: 105, accountId: 103 },
  ]);
}
