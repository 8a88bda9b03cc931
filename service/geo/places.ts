import { foldWords } from "../../contract/fold-words";
import { once, type Place, type Position, readAreas, readCountries, readPlaces } from "./baked";

export interface Found {
  address: string;
  at: Position;
  /** 100 for the whole name, less for its beginning. */
  score: number;
}

/** Without accents, capitals and punctuation. */
const fold = (text: string) =>
  foldWords(text)
    .replace(/['.]/g, "")
    .replaceAll("æ", "ae")
    .replaceAll("ß", "ss")
    .replace(/[^\p{L}\p{N}]+/gu, " ")
    .trim();

const countryNames = new Intl.DisplayNames("en", { type: "region" });
const countryName = (code: string) => (code ? (countryNames.of(code) ?? code) : "");
const otherNames: Record<string, string[]> = { US: ["usa"], GB: ["uk", "england", "scotland", "wales"] };

/** The places by the first two letters of their names, the largest first. */
const index = once(async () => {
  const countries = (await readCountries()).map(
    ({ name, at }): Place => ({ name, at, state: "", country: "", population: 0, clearance: 0 }),
  );
  const byStart = new Map<string, { key: string; place: Place }[]>();
  for (const place of [...countries, ...(await readPlaces())])
    for (const name of [place.name, englishNames[`${place.name}, ${place.country}`]]) {
      if (!name) continue;
      const key = fold(name);
      const start = key.slice(0, 2);
      if (!byStart.has(start)) byStart.set(start, []);
      byStart.get(start)?.push({ key, place });
    }
  const states = new Map((await readAreas()).states.map(({ code, name }) => [code, fold(name)]));
  return { byStart, states };
});

const addressOf = ({ name, city, state, country }: Place) =>
  [city ? `${name} ${city}` : name, state, countryName(country)].filter(Boolean).join(", ");

/** Whether the words after a name, such as "ny usa", say where this place lies. */
function liesIn(words: string, place: Place, stateName = ""): boolean {
  const { city = "", state, country } = place;
  const known = [
    fold(city),
    stateName,
    state.toLowerCase(),
    fold(countryName(country)),
    ...(otherNames[country] ?? []),
    country.toLowerCase(),
  ];
  let rest = `${words} `;
  for (const name of known) if (name && rest.startsWith(`${name} `)) rest = rest.slice(name.length + 1);
  // The last word may be half typed.
  return known.some((name) => name.startsWith(rest.trim()));
}

/** English names of towns that the list holds by their own. */
const englishNames: Record<string, string> = {
  "Antwerpen, BE": "Antwerp",
  "Brugge, BE": "Bruges",
  "Gent, BE": "Ghent",
  "Genève, CH": "Geneva",
  "Luzern, CH": "Lucerne",
  "Hannover, DE": "Hanover",
  "Köln, DE": "Cologne",
  "Nürnberg, DE": "Nuremberg",
  "Frankfurt am Main, DE": "Frankfurt",
  "Konstanz, DE": "Constance",
  "Århus, DK": "Aarhus",
  "Göteborg, SE": "Gothenburg",
  "Sevilla, ES": "Seville",
  "Dunkerque, FR": "Dunkirk",
  "Mantova, IT": "Mantua",
  "Padova, IT": "Padua",
  "Siracusa, IT": "Syracuse",
  "Kyiv, UA": "Kiev",
  "Mumbai, IN": "Bombay",
  "Kolkata, IN": "Calcutta",
  "Bengaluru, IN": "Bangalore",
};

const maxFound = 6;

/** Finds "Bellport, NY", "malmo" or "90401" in the built-in list of places. */
export async function findPlaces(text: string): Promise<Found[]> {
  const wanted = fold(text);
  const { byStart, states } = await index();
  const whole: Place[] = [];
  const begun: Place[] = [];
  for (const { key, place } of byStart.get(wanted.slice(0, 2)) ?? []) {
    const isNamed =
      wanted.startsWith(`${key} `) && liesIn(wanted.slice(key.length + 1), place, states.get(place.state));
    if (key === wanted || isNamed) whole.push(place);
    else if (key.startsWith(wanted)) begun.push(place);
  }
  return [...whole, ...begun]
    .slice(0, maxFound)
    .map((place, i) => ({ address: addressOf(place), at: place.at, score: i < whole.length ? 100 : 85 }));
}
