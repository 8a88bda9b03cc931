/*
 * Checks that `loadMenus` can run again on a database that already has clients. Each test first
 * puts the tables into an older state, runs it, and then looks at the pages that people really
 * get. Both tests use one service, so what the first one changes is still there in the second.
 */
import { and, asc, eq, sql } from "drizzle-orm";
import { afterAll, beforeAll, expect, test } from "vitest";
import { createOrganisation } from "../clients/shared";
import { type BuiltInRole, defaultMenu, menuEntry, role, roleMenu } from "../tables/menus";
import { pagesOf, peopleTools } from "../testing/people";
import { startTestService, type TestService } from "../testing/service";
import { loadMenus } from "./granted-menus";

let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());

test("a stakeholder who is made a team lead gets the inbox, also in a client older than that role", async () => {
  // Without its `builtIn` mark the role counts as an ordinary one, so the clients look as if they
  // had never had it.
  await service.db
    .update(role)
    .set({ builtIn: null, name: "Another role" })
    .where(eq(role.builtIn, "stakeholderRespondent"));
  // `loadMenus` acts only on defaults that it has to insert, so these must be gone for it to
  // create the role and its grants.
  await service.db.delete(defaultMenu).where(eq(defaultMenu.builtIn, "stakeholderRespondent"));
  await loadMenus(service.db);

  // Signs in anew at each call, so the second look shows the rights after the edit.
  const pages = async () => pagesOf(await service.as("stakeholder.k"));
  expect(await pages()).toEqual(["stackholderfeedback", "messages"]);
  const { edit } = peopleTools(() => service);
  expect((await edit(await service.as("admin.k"), "stakeholder.k", { grade: 2 })).responseCode).toBe(100);
  expect(await pages()).toEqual(
    expect.arrayContaining(["thrumwell", "inbox", "stackholderfeedback", "messages"]),
  );
});

test("a new organisation starts with what reports need, and an older one keeps its other pages", async () => {
  const { db } = service;
  // Every page was once given to every new organisation.
  await db.execute(sql`
    insert into ${defaultMenu} (built_in, menu_id)
    select r.built_in, g.menu_id from ${role} r join ${roleMenu} g on g.role_id = r.id
    where r.client_id = 11 and r.built_in is not null on conflict do nothing`);
  // Takes the surplus defaults away again but leaves the grants of existing roles, which is why
  // the administrator below still has the old pages.
  await loadMenus(db);
  expect(await pagesOf(await service.as("admin"))).toEqual(
    expect.arrayContaining(["worklist", "rule", "poitracker", "scheduler", "configpage_backup"]),
  );

  // Created only now, since its roles are filled from the defaults as they stand at that moment.
  const { clientId } = await createOrganisation(db, { name: "Fresh", code: "FRESH" }, { name: "Fresh" });
  // Lists only top entries, in the order of the menu; what is inside a folder is left out.
  const menusOf = async (builtIn: BuiltInRole) => {
    const held = await db
      .select({ name: menuEntry.name })
      .from(roleMenu)
      .innerJoin(
        role,
        and(eq(role.id, roleMenu.roleId), eq(role.clientId, clientId), eq(role.builtIn, builtIn)),
      )
      .innerJoin(menuEntry, eq(menuEntry.id, roleMenu.menuId))
      .where(sql`${menuEntry.parentId} is null`)
      .orderBy(asc(menuEntry.position));
    return held.map(({ name }) => name);
  };
  const own = ["Dashboard", "Alerts", "Inbox", "Report Incident", "Messages", "User Setup"];
  expect(await menusOf("manager")).toEqual([...own, "Reach Out", "Analysis"]);
  expect(await menusOf("administrator")).toEqual([
    ...own,
    ...["Configure", "Users", "Reach Out", "Reports", "Analysis", "Help Desk"],
  ]);
});
