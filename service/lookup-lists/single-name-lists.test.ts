/*
 * Runs one scenario against both single-name lists: add, deactivate, refuse bad or foreign
 * changes, then rename. Small adapters hide that the two lists have different endpoints and field
 * names. The steps build on each other, since later ones need the id and the state that earlier
 * ones left.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { type Person, startTestService, type TestService } from "../testing/service";

const root = "restConfigurationWsUrl";
let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());

/**
 * Two administrators send these same ids and still reach different lists, so the organisation
 * comes from the caller.
 */
const by = ({ userId }: Person) => ({ userId, clientId: -1, projectId: -1 });
const saveOption = (who: Person, resolutionId: number, resolutionName: string, actionId = 2) =>
  who.call(root, "saveResolutionOption", {
    ...by(who),
    resolutionOption: { resolutionId, resolutionName, active: "Y", resolutionAction: { actionId } },
  });

const lists = {
  "risk types": {
    read: async (who: Person, active: string) =>
      (await who.call(root, "getRiskTypeList", { ...by(who), active })).riskTypes ?? [],
    save: (who: Person, id: number, name: string) =>
      who.call(root, "saveRiskType", { ...by(who), riskType: { id, name, active: "Y" } }),
    // The "Y" is the state that the entry is leaving, not the one it should get: afterwards it is
    // missing from the active list.
    deactivate: (who: Person, riskTypeId: number) =>
      who.call(root, "statusUpdateRiskType", { ...by(who), riskTypeId, active: "Y" }),
  },
  "resolution options": {
    async read(who: Person, active: string) {
      const { resolutionOption = [] } = await who.call(root, "getResolutionOptionList", {
        ...by(who),
        active,
      });
      return resolutionOption.map((row) => ({
        id: row.resolutionId,
        name: row.resolutionName,
        active: row.active,
      }));
    },
    save: saveOption,
    deactivate: (who: Person, resolutionOptionId: number) =>
      who.call(root, "statusUpdateResolutionOption", { ...by(who), resolutionOptionId, active: "Y" }),
  },
};

test.each(Object.entries(lists))(
  "%s are added, switched and renamed within their organisation",
  async (_, { read, save, deactivate }) => {
    const [admin, other] = [await service.as("admin"), await service.as("admin.k")];
    await save(admin, 0, " Flood ");
    // Lists are ordered by id, so the last row is the one just added.
    const { id = 0, name } = (await read(admin, "Y")).at(-1) ?? {};
    expect(name).toBe("Flood");

    // A repeated click must not switch it back.
    await deactivate(admin, id);
    await deactivate(admin, id);
    expect((await read(admin, "Y")).map((row) => row.id)).not.toContain(id);
    // The entry is inactive at this point, and its name is still taken whatever the case or
    // invisible characters, which gives 400. Names that are blank or wholly invisible give 204,
    // and another organisation's entry gives 404.
    const refused = [
      save(admin, 0, "FLOOD"),
      save(admin, 0, "Flo\u200bod"),
      save(admin, 0, "  "),
      save(admin, 0, "\u200b\u3164"),
      save(other, id, "Theirs"),
      deactivate(other, id),
    ];
    expect((await Promise.all(refused)).map(({ responseCode }) => responseCode)).toEqual([
      400, 400, 204, 204, 404, 404,
    ]);
    expect((await read(other, "-1")).map((row) => row.id)).not.toContain(id);
    // Names need to be unique within one organisation only.
    expect((await save(other, 0, "Flood")).responseCode).toBe(100);

    await save(admin, id, "Storm");
    // A clash with an active entry answers 297, unlike the 400 for an inactive one above. The save
    // before it made the entry active again.
    expect((await save(admin, 0, "STORM")).responseCode).toBe(297);
    expect((await read(admin, "-1")).at(-1)).toEqual({ id, name: "Storm", active: "Y" });
  },
);

// The catalogue's ids run from 1 to 5, so 99 is refused.
test("a resolution option needs an action of the catalogue", async () => {
  expect((await saveOption(await service.as("admin"), 0, "Odd", 99)).responseCode).toBe(204);
});
