/*
 * Describes the customer search for each project: which filters its dialog has, the headings, and
 * whether a found customer opens a profile. layoutOf lays a project's own settings over the usual
 * ones. searchBody turns the values of the filters into a request that names every filter, also
 * those the layout does not show. Filters are known by their keys in the request throughout, so a
 * key is at once the field and the name sent. inTwoBoxes divides a list of details for display.
 */
import { type Option, option, withPlaceholder } from "../../../parts/form/options";

/**
 * The first text is the placeholder that stands for no choice; each other text becomes an option.
 */
const choices = (first: string, ...values: string[]) =>
  withPlaceholder(
    first,
    values.map((value) => option(value)),
  );
const pleaseSelect = (...values: string[]) => choices("--Please Select--", ...values);
/**
 * Shared by the churn and the consumption filter, so a change here reaches both.
 */
const levels = pleaseSelect("Very Low", "Low", "Medium", "High", "Very High");

/** By their keys in the request. A filter without choices is typed. */
export const filters = {
  customerName: { label: "Customer Name" },
  email: { label: "Email" },
  industry: {
    label: "Industry",
    choices: choices(
      "--Select--",
      "Restaurant",
      "Retail Store",
      "Oil & Gas",
      "Manufacturing",
      "Hotels & Motels",
      "Commercial Office",
      "Data Center",
    ),
  },
  phone: { label: "Phone" },
  loadFactor: {
    label: "Load Factor",
    choices: choices("--Select--", "35%", "45%", "48%", "55%", "65%", "75%", "80%"),
  },
  rateFrom: { label: "Rate Range From", choices: pleaseSelect("0.0", "0.08", "0.1", "0.12") },
  rateTo: { label: "Rate Range To", choices: pleaseSelect("0.08", "0.1", "0.12", "1.0") },
  pimScoreFrom: { label: "PMI Score From", choices: pleaseSelect("0.0", "40", "60") },
  pimScoreTo: { label: "PMI Score To", choices: pleaseSelect("40", "60", "999") },
  planOfType: { label: "Plan Offer Type", choices: pleaseSelect("Variable", "Fixed") },
  churnLevel: { label: "Churn Level", choices: levels },
  consumptionLevel: { label: "Consumption Level", choices: levels },
  deviceName: { label: "Device Name" },
  ipdSellIn: { label: "IPD Sell-In", choices: [option("NULL"), option(1)] },
} satisfies Record<string, { label: string; choices?: Option[] }>;

/**
 * Partial, as a layout shows only some of the filters. A key that is missing and one that holds ""
 * both go out as "-1", because searchBody falls back with || and not with ??. So rateFrom "0.08"
 * alone is sent as it is, with "-1" under the other filter keys.
 */
export type FilterValues = Partial<Record<string, string>>;

export interface Layout {
  /** In the order of the dialog. */
  filters: (keyof typeof filters)[];
  /**
   * A tuple, so that the type checker refuses a layout with more or fewer than four headings.
   */
  headings: [string, string, string, string];
  /** Above the four daily charts. */
  dailyHeadings: string[];
  opensProfile: boolean;
}

/**
 * Must be complete, since every other layout is partial and takes from here what it does not name.
 */
const usual: Layout = {
  filters: ["customerName", "rateFrom", "rateTo", "pimScoreFrom", "pimScoreTo", "planOfType"],
  headings: ["LDC Account Number", "Email Id", "First Name", "Last Name"],
  dailyHeadings: ["Daily Load Shape"],
  opensProfile: true,
};
/**
 * Puts the churn and consumption levels in the place of the two score filters; headings and the
 * rest stay as usual.
 */
const byLevels: Partial<Layout> = {
  filters: ["customerName", "rateFrom", "rateTo", "planOfType", "churnLevel", "consumptionLevel"],
};

/**
 * By project id. An entry replaces whole fields: a list of filters given here is not added to the
 * usual one but stands in its place.
 */
const ownLayouts: Record<number, Partial<Layout>> = {
  108: byLevels,
  112: byLevels,
  300: byLevels,
  114: {
    filters: ["customerName", "email", "industry", "phone", "loadFactor"],
    headings: ["Account Number", "Email Id", "Company", "Customer Name"],
    dailyHeadings: ["Historical Load Shape", "Predicted Load Shape"],
  },
  147: {
    filters: ["deviceName", "ipdSellIn"],
    headings: ["Account Number", "Distributor Email Address", "Source", "Device Name"],
    opensProfile: false,
  },
};

/**
 * Project "114" gets its own filters and headings and keeps opensProfile from the usual layout. A
 * project without an entry gives undefined, which spreads to nothing, so the usual layout remains.
 * The order of the two spreads matters: turned round, the usual values would win.
 */
export const layoutOf = (projectId: string): Layout => ({ ...usual, ...ownLayouts[Number(projectId)] });

/** Filters of the request that have no field in any layout. */
const withoutField = [
  ...["custSegment", "dwStatus", "seasonCluster", "accNo", "group"],
  ...["firstName", "lastName", "firstLastName"],
];

/** The most customers that a search gives. */
export const maxFound = 30;

/** The `customerSearch` of a request. */
export const searchBody = (values: FilterValues, brand: string) => ({
  name: "-1",
  userName: "-1",
  customerGroup: "A",
  nameSearchFlag: "A",
  startPage: "1",
  endPage: String(maxFound),
  projectGoupId: brand,
  ...Object.fromEntries([...Object.keys(filters), ...withoutField].map((key) => [key, values[key] || "-1"])),
});

/** The left box takes one more than half. */
export function inTwoBoxes<T>(details: T[]): [T[], T[]] {
  // The one is added before rounding up: 11 details give 6.5 and so 7 and 4, while 10 give 6 and
  // 4. For a single detail the result is 2, more than there are, but slice stops at the end, so
  // the left box has one and the right none.
  const left = Math.ceil(details.length / 2 + 1);
  return [details.slice(0, left), details.slice(left)];
}
