/*
 * Fills the choice lists of the two demo organisations: categories, locations, actions and
 * departments. The arrays hold each entry's name in seven languages; addLookups walks them for
 * each client, and add stores one entry with its labels. An entry is inserted before its labels,
 * since these refer to it by the id the database gives.
 */
import type { PgTable } from "drizzle-orm/pg-core";
import type { Db } from "../core/database";
import {
  category,
  department,
  incidentLocation,
  type LookupKind,
  lookupLabel,
  reportAction,
} from "../tables/lookups";

/** Language ids in the order of the names below. */
const spoken = [1, 26, 7, 11, 14, 24, 8, 5];
/**
 * The order is fixed: add pairs names with language ids by position alone, so a swapped pair would
 * show text in the wrong language without any error.
 */
type Names = [en: string, de: string, nl: string, fr: string, es: string, sv: string, ja: string];

const categories: Record<"Negative" | "Positive", Names[]> = {
  Negative: [
    [
      "Bullying or harassment",
      "Mobbing oder Belästigung",
      "Pesten of intimidatie",
      "Harcèlement",
      "Acoso",
      "Mobbning eller trakasserier",
      "いじめ・ハラスメント",
    ],
    [
      "Discrimination",
      "Diskriminierung",
      "Discriminatie",
      "Discrimination",
      "Discriminación",
      "Diskriminering",
      "差別",
    ],
    [
      "Health and safety",
      "Arbeitsschutz",
      "Gezondheid en veiligheid",
      "Santé et sécurité",
      "Salud y seguridad",
      "Hälsa och säkerhet",
      "安全衛生",
    ],
    [
      "Theft or fraud",
      "Diebstahl oder Betrug",
      "Diefstal of fraude",
      "Vol ou fraude",
      "Robo o fraude",
      "Stöld eller bedrägeri",
      "盗難・不正",
    ],
    ["Something else", "Etwas anderes", "Iets anders", "Autre chose", "Otra cosa", "Något annat", "その他"],
  ],
  Positive: [
    [
      "Great teamwork",
      "Gute Zusammenarbeit",
      "Goed teamwork",
      "Bon travail d'équipe",
      "Buen trabajo en equipo",
      "Bra samarbete",
      "素晴らしいチームワーク",
    ],
    [
      "Idea for improvement",
      "Verbesserungsvorschlag",
      "Idee voor verbetering",
      "Idée d'amélioration",
      "Idea de mejora",
      "Förbättringsförslag",
      "改善の提案",
    ],
    [
      "Thank a colleague",
      "Dank an Kollegen",
      "Collega bedanken",
      "Remercier un collègue",
      "Agradecer a un compañero",
      "Tacka en kollega",
      "同僚への感謝",
    ],
  ],
};

const locations: Names[] = [
  [
    "Main building",
    "Hauptgebäude",
    "Hoofdgebouw",
    "Bâtiment principal",
    "Edificio principal",
    "Huvudbyggnaden",
    "本館",
  ],
  ["Workshop", "Werkstatt", "Werkplaats", "Atelier", "Taller", "Verkstaden", "作業場"],
  ["Canteen", "Kantine", "Kantine", "Cantine", "Comedor", "Matsalen", "食堂"],
  ["Car park", "Parkplatz", "Parkeerplaats", "Parking", "Aparcamiento", "Parkeringen", "駐車場"],
  ["Online", "Online", "Online", "En ligne", "En línea", "Online", "オンライン"],
  [
    "Outside work",
    "Außerhalb der Arbeit",
    "Buiten het werk",
    "Hors du travail",
    "Fuera del trabajo",
    "Utanför arbetet",
    "職場の外",
  ],
];

/** The two closing actions keep the base names by which the older inbox pages know them. */
const actions: [name: string, closes: boolean, names: Names][] = [
  [
    "talkToReporter",
    false,
    [
      "Talked to the reporter",
      "Mit der meldenden Person gesprochen",
      "Met de melder gesproken",
      "Discussion avec l'auteur du signalement",
      "Conversación con quien informó",
      "Pratat med rapportören",
      "報告者と話しました",
    ],
  ],
  [
    "investigate",
    false,
    [
      "Investigation started",
      "Untersuchung begonnen",
      "Onderzoek gestart",
      "Enquête ouverte",
      "Investigación iniciada",
      "Utredning påbörjad",
      "調査を開始しました",
    ],
  ],
  [
    "discussTeam",
    false,
    [
      "Discussed with the team",
      "Im Team besprochen",
      "Met het team besproken",
      "Discuté avec l'équipe",
      "Comentado con el equipo",
      "Diskuterat med teamet",
      "チームで話し合いました",
    ],
  ],
  [
    "forwardHr",
    false,
    [
      "Passed on to HR",
      "An die Personalabteilung gegeben",
      "Doorgegeven aan HR",
      "Transmis aux RH",
      "Remitido a RR. HH.",
      "Skickat vidare till HR",
      "人事部に引き継ぎました",
    ],
  ],
  ["closeConversation2", true, ["Resolved", "Gelöst", "Opgelost", "Résolu", "Resuelto", "Löst", "解決済み"]],
  [
    "closeConversation3",
    true,
    [
      "No action needed",
      "Kein Handlungsbedarf",
      "Geen actie nodig",
      "Aucune action nécessaire",
      "No requiere medidas",
      "Ingen åtgärd behövs",
      "対応不要",
    ],
  ],
];

/**
 * As with the locations, the English text also serves as the entry's name.
 */
const departments: Names[] = [
  ["Production", "Produktion", "Productie", "Production", "Producción", "Produktion", "製造"],
  ["Logistics", "Logistik", "Logistiek", "Logistique", "Logística", "Logistik", "物流"],
  [
    "Human resources",
    "Personal",
    "Personeelszaken",
    "Ressources humaines",
    "Recursos humanos",
    "Personal",
    "人事",
  ],
];

/**
 * The kind goes into the label rows because ids of the four tables can coincide; entryId alone
 * would not tell a category from a location. Kind and table are separate arguments, so a caller
 * must pass a matching pair.
 */
async function add(db: Db, kind: LookupKind, table: PgTable, values: Record<string, unknown>, names: Names) {
  // The cast to never lets one function serve four tables, so the compiler does not check here
  // that the values fit the table's columns.
  const [row] = (await db
    .insert(table)
    .values(values as never)
    .returning()) as { id: number }[];
  if (!row) throw new Error(`The ${kind} got no id.`);
  // There are eight language ids but seven names, so English is put in twice: ids 1 and 26 get
  // English, 7 German, 11 Dutch, 14 French, 24 Spanish, 8 Swedish and 5 Japanese. A new language
  // needs an id and a name at matching places.
  const texts = [names[0], ...names];
  await db
    .insert(lookupLabel)
    .values(spoken.map((languageId, i) => ({ kind, entryId: row.id, languageId, text: texts[i] ?? "" })));
}

export async function addLookups(db: Db) {
  // These are the client ids of organisation.ts. Each client gets 8 categories, 6 locations, 6
  // actions and 3 departments: 23 entries with 184 labels. The inserts are awaited one by one, so
  // entries are created in the order of the lists.
  for (const clientId of [11, 12]) {
    for (const type of ["Negative", "Positive"] as const)
      for (const names of categories[type])
        await add(db, "category", category, { clientId, name: names[0], type }, names);
    for (const names of locations)
      await add(db, "location", incidentLocation, { clientId, name: names[0] }, names);
    // An action stores its key, such as "investigate", as the name, where the others store the
    // English text. Its sequence counts from 1, so reordering the list renumbers the actions.
    for (const [i, [name, closes, names]] of actions.entries())
      await add(db, "action", reportAction, { clientId, name, closes, sequence: i + 1 }, names);
    for (const names of departments)
      await add(db, "department", department, { clientId, name: names[0] }, names);
  }
}
