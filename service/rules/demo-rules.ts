/*
 * Fills the demo project with three rule groups and the rules in them. The ids are fixed here and
 * not left to the database, so that other code, such as the tests, can name a demo rule by its key
 * in demoRules. addDemoRules first removes the project's groups, then inserts its own, then the
 * rules that refer to them.
 */
import { eq } from "drizzle-orm";
import type { Db } from "../core/database";
import { type Criterion, type Operator, rule, ruleGroup } from "../tables/rules";

/**
 * Spread into the inserted records to give them their client and project.
 */
export const headOffice = { clientId: 11, projectId: 21 };
const [retention, billing, energy] = [71, 72, 73];

/** The demo's rules of Norvale Head Office, for the demo's events. */
export const demoRules = {
  /** A few customers, all with an address and a phone. */
  aboutToLeave: 81,
  askedToCancel: 82,
  paidToday: 83,
  paidLess: 84,
  unevenLoad: 85,
  /** The exclude rules "Y" and "P". */
  businesses: 86,
  doNotContact: 87,
  inactive: 88,
};

/**
 * Defaults suit the common row: no value and "AND". The connector leads to the next row, so it has
 * no effect on a rule's last one.
 */
const row = (fieldId: number, operator: Operator, value = "", more: Partial<Criterion> = {}): Criterion => ({
  fieldId,
  operator,
  value,
  connector: "AND",
  ...more,
});

/**
 * Name, group and criteria must be given; any other column is optional and overrides what
 * addDemoRules fills in.
 */
type DemoRule = Pick<typeof rule.$inferInsert, "name" | "groupId" | "criteria"> &
  Partial<typeof rule.$inferInsert>;

/**
 * Keyed by demoRules, so a rule with an id but no definition does not compile.
 */
const definitions: Record<keyof typeof demoRules, DemoRule> = {
  aboutToLeave: {
    name: "Valuable and about to leave",
    groupId: retention,
    weight: 10,
    criteria: [row(110, ">=", "9"), row(109, ">", "750")],
  },
  askedToCancel: {
    name: "Asked to cancel, or highest churn rank",
    groupId: retention,
    weight: 7.5,
    target: "Notes",
    criteria: [row(101, "contains", "cancel", { targetFieldId: 501, connector: "OR" }), row(110, "=", "10")],
  },
  paidToday: {
    name: "Paid today, or bill under 30",
    groupId: billing,
    target: "Payments",
    criteria: [row(106, "TODAY", "", { targetFieldId: 402, connector: "OR" }), row(107, "<", "30")],
  },
  paidLess: {
    name: "High bill, once paid in part",
    groupId: billing,
    weight: 4,
    target: "Payments",
    criteria: [row(107, ">=", "200"), row(107, ">", "", { targetFieldId: 401 })],
  },
  unevenLoad: {
    name: "Variable plan with an uneven load",
    groupId: energy,
    weight: 3,
    source: "Energy customers",
    criteria: [row(202, "=", "Variable"), row(207, "<=", "48")],
  },
  businesses: {
    name: "Bakeries and guest houses",
    groupId: retention,
    excludeFlag: "Y",
    criteria: [row(104, "contains", "bakery", { connector: "OR" }), row(104, "contains", "guest house")],
  },
  doNotContact: {
    name: "Do not contact: Ashford, low score",
    groupId: retention,
    excludeFlag: "P",
    criteria: [row(7, "begins with", "750"), row(112, "<", "30")],
  },
  inactive: {
    name: "Winter campaign in the north",
    groupId: billing,
    weight: 1,
    active: false,
    criteria: [row(6, "in", "OH; PA; IL"), row(4, "<", "01/01/1965")],
  },
};

export async function addDemoRules(db: Db) {
  // It has better ones than every project starts with.
  await db.delete(ruleGroup).where(eq(ruleGroup.projectId, headOffice.projectId));
  // Groups go in before the rules, whose groupId points at them.
  await db.insert(ruleGroup).values([
    { ...headOffice, id: retention, name: "Retention" },
    { ...headOffice, id: billing, name: "Billing" },
    { ...headOffice, id: energy, name: "Energy" },
  ]);
  // The definition is spread last, so its own `source` wins: unevenLoad reads "Energy customers"
  // while the others keep "Customers".
  await db.insert(rule).values(
    Object.entries(demoRules).map(([key, id]) => ({
      ...headOffice,
      id,
      source: "Customers",
      ...definitions[key as keyof typeof demoRules],
    })),
  );
}
