/*
 * Founds organisations and projects together with the rows they need from the start.
 * createOrganisation inserts the client, hands the stored row to createProject and then adds
 * roles, lists and segments; createProject also runs alone when an existing client gets another
 * project. Neither opens a transaction, so the caller must supply one, or a failure halfway leaves
 * a part behind.
 */
import { sql } from "drizzle-orm";
import { mapPageFile, mapPages } from "../../contract/map-services";
import { type Db, single } from "../core/database";
import { todayIn } from "../core/days";
import { randomCode } from "../core/secrets";
import { addFirstSegments } from "../customers/shared";
import { addStarterLists } from "../lookup-lists/shared";
import { addBuiltInRoles } from "../reference/granted-menus";
import { addFirstRuleGroups } from "../rules/shared";
import { client, inviteCode, project, projectGroup } from "../tables/clients";

type NewClient = typeof client.$inferInsert;
/**
 * The client is left out because createProject sets it from the owner.
 */
type NewProject = Omit<typeof project.$inferInsert, "clientId"> & {
  group?: Partial<typeof projectGroup.$inferInsert>;
};

/**
 * How many people may register with the first code of each user type.
 */
const maxUsesByType = [
  ["ST", 1000],
  ["TH", 100],
  ["HM", 1],
] as const;

/** A project with its group and, where its client invites people, a code for each user type. */
export async function createProject(
  tx: Db,
  owner: { id: number; registerType?: string },
  { group, ...values }: NewProject,
) {
  const { projectId, timeZone } = single(
    await tx
      .insert(project)
      .values({ ...values, clientId: owner.id })
      .returning({ projectId: project.id, timeZone: project.timeZone }),
  );
  // The group takes the project's name and the first map page, unless the given group fields,
  // spread last, replace them.
  await tx
    .insert(projectGroup)
    .values({ projectId, name: values.name, htmlName: mapPageFile(mapPages[0]), ...group });
  await addFirstRuleGroups(tx);
  // Codes expire 90 days after issue; both days are counted in the project's own time zone.
  if (owner.registerType === "INV")
    await tx.insert(inviteCode).values(
      maxUsesByType.map(([userTypeCode, maxUses]) => ({
        projectId,
        userTypeCode,
        maxUses,
        code: randomCode(),
        issuedOn: todayIn(timeZone),
        expiresOn: sql`${todayIn(timeZone)}::date + 90`,
      })),
    );
  return projectId;
}

/** An organisation that works at once: client, first project, roles and starter lists. Call it in a transaction. */
export async function createOrganisation(tx: Db, values: NewClient, firstProject: NewProject) {
  // The returned row carries the new id and the register type, and createProject needs both.
  const made = single(await tx.insert(client).values(values).returning());
  const projectId = await createProject(tx, made, firstProject);
  await addBuiltInRoles(tx, made.id);
  await addStarterLists(tx, made.id);
  await addFirstSegments(tx);
  return { clientId: made.id, projectId };
}
