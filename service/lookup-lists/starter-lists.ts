/*
 * Fills the lists of a new organisation from the constant texts below. Each row of names becomes
 * an entry whose labels cover every language id in the list, and the entries are inserted one list
 * after another. Their order here matters, because categories, locations and departments are later
 * read by id and actions by sequence. No transaction is opened, so a caller who wants all of the
 * lists or none must pass one.
 */
import type { Db } from "../core/database";
import { riskType } from "../tables/lookup-lists";
import { insertEntries, type NewEntry } from "./queries";
import { giveAllUserTypes } from "./user-types";

/** Language ids in the order of the names below. */
const languageIds = [1, 26, 7, 11, 14, 24, 8, 27, 28, 5];
/**
 * A tuple and not an array, so the compiler refuses a row with a missing or an extra text. A new
 * language needs a place here, an id at the same position in the list above and a text in each row
 * below.
 */
export type Names = [
  en: string,
  de: string,
  nl: string,
  fr: string,
  es: string,
  sv: string,
  da: string,
  nb: string,
  ja: string,
];

/**
 * The keys are stored as the type of the category, so they are data and not just headings.
 */
const categories: Record<"Negative" | "Positive", Names[]> = {
  Negative: [
    [
      "Bullying or harassment",
      "Mobbing oder Belästigung",
      "Pesten of intimidatie",
      "Harcèlement",
      "Acoso",
      "Mobbning eller trakasserier",
      "Mobning eller chikane",
      "Mobbing eller trakassering",
      "いじめ・ハラスメント",
    ],
    [
      "Discrimination",
      "Diskriminierung",
      "Discriminatie",
      "Discrimination",
      "Discriminación",
      "Diskriminering",
      "Diskrimination",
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
      "Arbejdsmiljø",
      "Helse og sikkerhet",
      "安全衛生",
    ],
    [
      "Theft or fraud",
      "Diebstahl oder Betrug",
      "Diefstal of fraude",
      "Vol ou fraude",
      "Robo o fraude",
      "Stöld eller bedrägeri",
      "Tyveri eller svindel",
      "Tyveri eller svindel",
      "盗難・不正",
    ],
    [
      "Something else",
      "Etwas anderes",
      "Iets anders",
      "Autre chose",
      "Otra cosa",
      "Något annat",
      "Noget andet",
      "Noe annet",
      "その他",
    ],
  ],
  Positive: [
    [
      "Great teamwork",
      "Gute Zusammenarbeit",
      "Goed teamwork",
      "Bon travail d’équipe",
      "Buen trabajo en equipo",
      "Bra samarbete",
      "Godt samarbejde",
      "Godt samarbeid",
      "素晴らしいチームワーク",
    ],
    [
      "Idea for improvement",
      "Idee zur Verbesserung",
      "Idee voor verbetering",
      "Idée d’amélioration",
      "Idea de mejora",
      "Idé till förbättring",
      "Idé til forbedring",
      "Forslag til forbedring",
      "改善の提案",
    ],
    [
      "Thank a colleague",
      "Dank an Kollegen",
      "Collega bedanken",
      "Remercier un collègue",
      "Agradecer a un compañero",
      "Tacka en kollega",
      "Tak en kollega",
      "Takk en kollega",
      "同僚への感謝",
    ],
  ],
};

/**
 * Locations have no sequence: they are shown in the order in which they are inserted, which is the
 * order here.
 */
const locations: Names[] = [
  [
    "Main building",
    "Hauptgebäude",
    "Hoofdgebouw",
    "Bâtiment principal",
    "Edificio principal",
    "Huvudbyggnaden",
    "Hovedbygningen",
    "Hovedbygningen",
    "本館",
  ],
  [
    "Workshop",
    "Werkstatt",
    "Werkplaats",
    "Atelier",
    "Taller",
    "Verkstaden",
    "Værkstedet",
    "Verkstedet",
    "作業場",
  ],
  ["Canteen", "Kantine", "Kantine", "Cantine", "Comedor", "Matsalen", "Kantinen", "Kantinen", "食堂"],
  [
    "Car park",
    "Parkplatz",
    "Parkeerplaats",
    "Parking",
    "Aparcamiento",
    "Parkeringen",
    "Parkeringspladsen",
    "Parkeringsplassen",
    "駐車場",
  ],
  ["Online", "Online", "Online", "En ligne", "En línea", "Online", "Online", "På nett", "オンライン"],
  [
    "Outside work",
    "Außerhalb der Arbeit",
    "Buiten het werk",
    "Hors du travail",
    "Fuera del trabajo",
    "Utanför arbetet",
    "Uden for arbejdet",
    "Utenfor jobben",
    "職場の外",
  ],
];

/** The two closing actions have the base names by which the older inbox pages know them. */
const actions: [closes: boolean, names: Names, name?: string][] = [
  [
    false,
    [
      "Talked to the reporter",
      "Mit der meldenden Person gesprochen",
      "Met de melder gesproken",
      "Discussion avec l’auteur du signalement",
      "Conversación con quien informó",
      "Pratat med rapportören",
      "Talt med indberetteren",
      "Snakket med melderen",
      "報告者と話しました",
    ],
  ],
  [
    false,
    [
      "Investigation started",
      "Untersuchung begonnen",
      "Onderzoek gestart",
      "Enquête ouverte",
      "Investigación iniciada",
      "Utredning påbörjad",
      "Undersøgelse påbegyndt",
      "Undersøkelse startet",
      "調査を開始しました",
    ],
  ],
  [
    false,
    [
      "Discussed with the team",
      "Im Team besprochen",
      "Met het team besproken",
      "Discuté avec l’équipe",
      "Comentado con el equipo",
      "Diskuterat med teamet",
      "Drøftet med teamet",
      "Drøftet med teamet",
      "チームで話し合いました",
    ],
  ],
  [
    false,
    [
      "Passed on to HR",
      "An die Personalabteilung gegeben",
      "Doorgegeven aan HR",
      "Transmis aux RH",
      "Remitido a RR. HH.",
      "Skickat vidare till HR",
      "Sendt videre til HR",
      "Sendt videre til HR",
      "人事部に引き継ぎました",
    ],
  ],
  [
    true,
    ["Resolved", "Gelöst", "Opgelost", "Résolu", "Resuelto", "Löst", "Løst", "Løst", "解決済み"],
    "closeConversation2",
  ],
  [
    true,
    [
      "No action needed",
      "Kein Handlungsbedarf",
      "Geen actie nodig",
      "Aucune action nécessaire",
      "No requiere medidas",
      "Ingen åtgärd behövs",
      "Ingen handling nødvendig",
      "Ingen tiltak nødvendige",
      "対応不要",
    ],
    "closeConversation3",
  ],
];

/** They fit a school as well as a company. */
const departments: Names[] = [
  ["Management", "Leitung", "Leiding", "Direction", "Dirección", "Ledning", "Ledelse", "Ledelse", "管理職"],
  [
    "Administration",
    "Verwaltung",
    "Administratie",
    "Administration",
    "Administración",
    "Administration",
    "Administration",
    "Administrasjon",
    "事務",
  ],
  [
    "Everybody else",
    "Alle anderen",
    "Alle anderen",
    "Tous les autres",
    "Todos los demás",
    "Alla andra",
    "Alle andre",
    "Alle andre",
    "その他の方",
  ],
];

/**
 * Builds one entry from a row of names. The base name is the English text unless another is given,
 * and the English label is written either way, so an entry with a technical base name is still
 * shown by a readable one.
 */
export function entry(names: Names, columns?: NewEntry["columns"], name = names[0]): NewEntry {
  // There are ten language ids but nine names, because the first two ids share the English text.
  // Putting it in front once more lines the two lists up: ids 1 and 26 get names[0], id 7 gets
  // names[1] and id 5, the last, gets names[8].
  const texts = [names[0], ...names];
  // The fallback satisfies the type of an indexed read. An empty label would do no harm, as
  // shownLabel passes over empty texts.
  return { name, columns, labels: new Map(languageIds.map((languageId, i) => [languageId, texts[i] ?? ""])) };
}

/** The lists that a new organisation starts with, in all languages. */
export async function addStarterLists(db: Db, clientId: number) {
  // Events need one to be saved.
  await db.insert(riskType).values({ clientId, name: "General" });
  // Fixes the order: the five negative categories are inserted before the three positive ones.
  const types = ["Negative", "Positive"] as const;
  await insertEntries(
    db,
    "category",
    clientId,
    types.flatMap((type) => categories[type].map((names) => entry(names, { type }))),
  );
  // Must come after the categories, since it looks for stored ones that have no user type yet. The
  // entries above name none, so each of them gets all. The client id keeps other organisations'
  // categories out of it.
  await giveAllUserTypes(db, clientId);
  // The arrow function matters: passing entry itself to map would hand it the index as its
  // columns.
  await insertEntries(
    db,
    "location",
    clientId,
    locations.map((names) => entry(names)),
  );
  // The sequence counts from 1, so the four ordinary actions get 1 to 4 and the closing ones 5 and
  // 6. For the fifth the base name is "closeConversation2" while its English label says
  // "Resolved". Where no name is given, undefined makes entry fall back to the English text.
  await insertEntries(
    db,
    "action",
    clientId,
    actions.map(([closes, names, name], i) => entry(names, { closes, sequence: i + 1 }, name)),
  );
  // Departments carry nothing beyond a name and labels, like locations, and are likewise listed in
  // this order.
  await insertEntries(
    db,
    "department",
    clientId,
    departments.map((names) => entry(names)),
  );
}
