/*
 * Fills the lookup lists of the demo organisations 11 and 12. Both get the same departments
 * through `insertEntries`, while risk types and resolution options are inserted directly and
 * differ between the two.
 */
import type { Db } from "../core/database";
import { resolutionOption, riskType } from "../tables/lookup-lists";
import { insertEntries } from "./queries";
import { entry, type Names } from "./starter-lists";

/**
 * The position in a row decides the language, from English first to Japanese last. A name left out
 * would shift all names after it, so repeat a word where two languages share it.
 */
const departments: Names[] = [
  [
    "Production",
    "Produktion",
    "Productie",
    "Production",
    "Producción",
    "Produktion",
    "Produktion",
    "Produksjon",
    "製造",
  ],
  [
    "Logistics",
    "Logistik",
    "Logistiek",
    "Logistique",
    "Logística",
    "Logistik",
    "Logistik",
    "Logistikk",
    "物流",
  ],
  [
    "Human resources",
    "Personal",
    "Personeelszaken",
    "Ressources humaines",
    "Recursos humanos",
    "Personal",
    "HR",
    "Personal",
    "人事",
  ],
];

export async function addDemoLists(db: Db) {
  for (const clientId of [11, 12])
    await insertEntries(
      db,
      "department",
      clientId,
      departments.map((names) => entry(names)),
    );
  // One entry is inactive, so that the demo shows both states.
  await db.insert(riskType).values([
    { clientId: 11, name: "Severe weather" },
    { clientId: 11, name: "Power outage" },
    { clientId: 11, name: "Site closure" },
    { clientId: 11, name: "Overdue payment" },
    { clientId: 11, name: "Pandemic measures", active: false },
    { clientId: 12, name: "Shift change" },
  ]);
  // Organisation 12 also uses `actionId` 1, under a name of its own: the number is not unique
  // across organisations.
  await db.insert(resolutionOption).values([
    { clientId: 11, name: "I am safe", actionId: 1 },
    { clientId: 11, name: "Please call me", actionId: 2 },
    { clientId: 11, name: "Tell me more", actionId: 3 },
    { clientId: 11, name: "I need help", actionId: 4 },
    { clientId: 11, name: "This does not concern me", actionId: 5, active: false },
    { clientId: 12, name: "I can come in", actionId: 1 },
  ]);
}
