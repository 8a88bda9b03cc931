/*
 * Declares the layers that can be queried, with the name and type of each field. `layer` expands a
 * short notation, names separated by blanks under their type, into a `Layer`. `servedLayers` finds
 * the map server's layers by path, built from the table of services and its exceptions, and
 * `pointLayers` holds those behind the point lists. The field types decide how a value is
 * compared, as in the filters of the point lists.
 */
import {
  billingProgrammes,
  collections,
  householdFields,
  householdPrefix,
  layerPath,
  type MapService,
  recommendations,
} from "../../contract/map-services";

/** "rows" is a list of related records: it can be read, but not filtered by. */
export type FieldType = "text" | "number" | "date" | "rows";

/**
 * Built once when the module loads and then shared by all requests, so a change to one at run time
 * would show in every later answer.
 */
export interface Layer {
  /** Its rows' `layer` in the table. */
  name: string;
  /**
   * A Map, so a field name sent by a page, such as "constructor", finds nothing that was not
   * declared.
   */
  fields: Map<string, FieldType>;
  /** The field that stands in the column `time`. */
  dateField?: string;
  /** Strangers may read it. */
  isOpen?: boolean;
}

/** Field names, separated by blanks. */
type Fields = Partial<Record<FieldType, string>>;

function layer(name: string, named: Fields, more?: Partial<Layer>): Layer {
  // { text: "NAME", number: "LAT LON" } becomes NAME as text and LAT and LON as numbers. Exactly
  // one blank must separate two names: a second one would add a field with an empty name.
  const fields = Object.entries(named).flatMap(([type, names]) =>
    names.split(" ").map((field) => [field, type as FieldType] as const),
  );
  // Each layer gets PROJECTID, which the project condition relies on. The whole text under `date`
  // becomes the date field, so only one name may stand there. `more` comes last and can replace
  // the name taken from the path.
  return { name, fields: new Map([["PROJECTID", "number"], ...fields]), dateField: named.date, ...more };
}

/**
 * These shapes are shared by several services, so a field added to one appears in all layers that
 * use it.
 */
const post = { text: "USERNAME TOPIC TEXT", number: "LAT LON", date: "TWEETDATE" };
const energy = { text: "LEVEL_ALL ZIP CITY", number: "CUSTOMERGROUPID" };
const facility = { text: "CITY STATE STREET_ADD" };
const country = { text: "NAME", number: "LAT LON" };
/**
 * Joined with blanks because `layer` splits the names there again; a name in the list must
 * therefore hold no blank itself.
 */
const counts = (names: string[]) => ({ text: "ZIP CUSTOMERGROUPNAME", number: names.join(" ") });
/**
 * For services with two sublayers of the same fields. In `dotDensity` three lists pass through it,
 * which gives sublayers 0 to 5: the first list stands at 0 and 1, the second at 2 and 3, the third
 * at 4 and 5.
 */
const twice = (fields: Fields) => [fields, fields];

/** The fields of each service's layers, by their number. */
const services: Record<MapService, (Fields | undefined)[]> = {
  countries: [country],
  worldBoundary: [country],
  projectCountry: [{ text: "COUNTRY" }],
  layerConfiguration: [undefined, { text: "LAYERNAME ISONOFF" }],
  twitter: [post],
  twitterSample: [post],
  facebook: [post],
  youtube: [{ text: "USERNAME TOPIC TEXT Youtube_Video1 Youtube_Video2", number: "LAT LON" }],
  trackedPosts: [
    { text: "USERNAME TEXT", date: "TWEETDATE" },
    { text: "TEXT", date: "POSTEDDATE" },
  ],
  // A text: the project's own time, which no device may turn into its own.
  concerns: [{ text: "FIRSTNAME LASTNAME COMMENTTEXT CREATEDON" }],
  centres: [{ text: "CENTRE ADDRESS" }],
  churnAreas: [{ text: "ChurnLevel ZIP State" }],
  energyAreas: [energy],
  customerAreas: [energy],
  satisfaction: twice({ text: "CSISTATUS CSITYPE ZIPCODE", number: "OVERALLCSI" }),
  dotDensity: [billingProgrammes, recommendations, collections].flatMap((names) => twice(counts(names))),
  customerCalls: [
    { text: "ZIP", number: "CALLS" },
    { text: "ZIP", number: "CALLS", rows: "relationships/0" },
    { text: "ZIP", number: "CNT CNT1000PLE" },
    { text: "ZIP", number: "CNT LONGCNT1000PLE" },
  ],
  clusterLocation: [
    { text: "FIRSTNAME ADDRESS1 City ZIP CUSTOMERGROUPNAME", number: "SEGMENT_ID" },
    ...twice({ text: "ZIP CUSTOMERGROUPNAME" }),
  ],
  operatorRecords: [
    {
      text: "OPERATOR CLIENTNAME LOCATION",
      number: "UNITVOLUME KEYSTROKES MANHOURS COST row_no LAT LON",
      date: "STARTDATE",
    },
  ],
  operatorLocations: [
    { text: "LOCATION merge_polygon.Name", number: "VolumePercent UnitVolume KeyStrokes ManHours Cost" },
  ],
  facilities: [facility],
  quillmarFacilities: [facility],
  mortgage: [
    { text: "State County City ZIPCODE", number: householdFields.join(" ") },
    {
      text: "ZONING ZIPCODE ZONEDESC",
      number: householdFields.map((name) => householdPrefix + name).join(" "),
    },
  ],
  motorIncidents: [
    {
      text: "Garage CHO Inspection Incident_D Roadworthy",
      number: "Hire_Days Total_Days Hire_Cost Labour_per Repair_Cos",
    },
  ],
  offices: [{ text: "Offices Address" }],
};

/** These show the rows of another service, or show theirs to everybody. */
const exceptions: Partial<Record<MapService, Partial<Layer>>> = {
  countries: { isOpen: true },
  worldBoundary: { isOpen: true, name: layerPath("countries") },
  twitterSample: { name: layerPath("twitter") },
};

/** What the map server answers for, by path. */
export const servedLayers = new Map(
  (Object.keys(services) as MapService[]).flatMap((service) =>
    services[service].flatMap((fields, sublayer) => {
      // The position in the array is the sublayer's number, so entries must not be reordered. The
      // path stays the key even where an exception changes the layer's name: the path of
      // `worldBoundary` leads to a layer that reads the rows of `countries`.
      const path = layerPath(service, sublayer);
      // An undefined entry only holds a number free: `layerConfiguration` has no layer 0, and its
      // fields belong to layer 1. An exception applies to all sublayers of its service.
      return fields ? [[path, layer(path, fields, exceptions[service])] as const] : [];
    }),
  ),
);

/** What `GeoMapConfiguration` answers from. The fields are named as in its answers. */
export const pointLayers = {
  meters: layer("meters", { text: "grN irn add", number: "toCon" }),
  topicCustomers: layer("topicCustomers", { text: "topic frN laN add clu" }),
  churnCustomers: layer("churnCustomers", { text: "chLvl cNo plTy dwTy", number: "rate chPr faInc faDec" }),
  utilityCustomers: layer("utilityCustomers", {
    text: "acNo frN cusN city add rplan",
    number: "cusI cre ele dpay bbil wcuf",
  }),
  leads: layer("leads", { text: "oryr dev lea repFirm sou nac", number: "act inv frev rrev" }),
  bookings: layer("bookings", {
    text: "id siteName firstName lastName postCode",
    number: "totalBookingValue partySize10 notBookFor3Moth top10Percentile bookingPer1Month numberOfBooking",
    date: "bookedOn",
  }),
  applicants: layer("applicants", { text: "uid cjv cou stg dat", number: "pri" }),
};
