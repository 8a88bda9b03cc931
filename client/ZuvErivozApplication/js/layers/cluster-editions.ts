import type { Attributes } from "../../../../contract/map-services";

/** Names with their counts or sums over a cluster, in the order in which they were first met. */
export type Summary = [name: string, value: unknown][];

export interface ClusterEdition {
  /** The most members that a click shows. */
  maxSingles: number;
  summarize?(members: Attributes[]): Summary;
}

/** A number and a text are one key where the text reads as that number. */
const isLooselySame = (a: unknown, b: unknown) =>
  typeof a === typeof b ? a === b : a !== null && b !== null && Number(a) === Number(b);
const isSameText = (a: unknown, b: unknown) => String(a) === String(b);

const countsBy =
  (key: string, isSame = isLooselySame) =>
  (members: Attributes[]): Summary => {
    const entries: { value: unknown; count: number }[] = [];
    for (const member of members) {
      const value = member[key] ?? null;
      const entry = entries.find((other) => isSame(other.value, value));
      if (entry) entry.count++;
      else entries.push({ value, count: 1 });
    }
    return entries.map(({ value, count }) => [String(value ?? "None"), count]);
  };

const whole = (value: unknown) => Number.parseInt(String(value), 10);

/** A flag that is no number leaves its sum unknown, rather than too low. */
const sumsOf =
  (names: Record<string, string>) =>
  (members: Attributes[]): Summary =>
    Object.entries(names).map(([flag, name]) => [
      name,
      members.map((member) => member[flag]).reduce((sum, value) => whole(sum) + whole(value)),
    ]);

export const utilityFlags = ["ELERT", "DIRECTPAY", "BALANCEDBILLING", "WEBCUSTOMERFLAG"];

export const bookingFlags = {
  PARTYSIZE10: "Party Size > 10",
  NOTBOOKEDFOR3MONTHS: "Not Booked for 3 Months",
  TOP10PERCENTILE: "Top 10 Percentile",
  BOOKINGPER1MONTH: "> 1 Booking per Month",
};

export const clusterEditions = {
  ClusterLayer_Tarnwick: { maxSingles: 10000 },
  ClusterLayer_Verrano: { maxSingles: 5000 },
  ClusterLayer_Vudazi: { maxSingles: 20000 },
  ClusterLayer_Bqadmin: { maxSingles: 5000, summarize: countsBy("TopicName") },
  ClusterLayer_LoadProfile: { maxSingles: 5000, summarize: countsBy("Cluster") },
  ClusterLayer_Fm: { maxSingles: 5000, summarize: countsBy("STAGE", isSameText) },
  ClusterLayer_Water: { maxSingles: 5000, summarize: countsBy("Group") },
  ClusterLayer_churn: { maxSingles: 5000, summarize: countsBy("CHURNLEVEL") },
  ClusterLayer_Dunmere: {
    maxSingles: 15000,
    summarize: sumsOf(Object.fromEntries(utilityFlags.map((flag) => [flag, flag]))),
  },
  ClusterLayer_pallisk: { maxSingles: 1000, summarize: sumsOf(bookingFlags) },
} satisfies Record<string, ClusterEdition>;

const topicGroup = (summary: Summary) =>
  summary.map(([name, value]) => `${name} [${Number.isNaN(value) ? "unknown" : value}]`).join(", ");

/** What the popup shows of a member: its own values, and the cluster's summary under the names that charts ask for. */
export const makeTopicDetail = (member: Attributes, summary?: Summary): Attributes =>
  summary ? { ...member, ...Object.fromEntries(summary), Summary: topicGroup(summary) } : member;
