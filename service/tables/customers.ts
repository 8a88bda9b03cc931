import { sql } from "drizzle-orm";
import {
  boolean,
  date,
  index,
  integer,
  jsonb,
  numeric,
  pgTable,
  primaryKey,
  real,
  text,
  uniqueIndex,
} from "drizzle-orm/pg-core";
import { client, project, projectGroup } from "./clients";
import { foldedCopy, id, moment, owned, pairsIndex } from "./columns";
import { person } from "./people";

// Customers and tracked people are `person` rows without an account. Name, address, organisation and project stand there.

const ofPerson = () =>
  integer()
    .notNull()
    .references(() => person.id, { onDelete: "cascade" });
const money = () => numeric({ precision: 12, scale: 2, mode: "number" });
const words = () => text().notNull().default("");
/** Values of an outside system that are only shown, by the names under which they are answered. */
const shownValues = () => jsonb().$type<Record<string, string>>();

/** A named list that customers point to. */
export const customerSegment = pgTable(
  "customer_segment",
  {
    id: id(),
    clientId: owned(() => client.id),
    name: text().notNull(),
    active: boolean().notNull().default(true),
  },
  (t) => [uniqueIndex("customer_segment_name").on(t.clientId, sql`lower(${t.name})`)],
);

export const customer = pgTable(
  "customer",
  {
    personId: ofPerson().primaryKey(),
    segmentId: integer().references(() => customerSegment.id),
    accountNumber: text().notNull(),
    businessName: words(),
    /** The last four digits of the identity number. The rest is never stored. */
    identityDigits: text(),
    language: words(),
    county: words(),
    customerSince: date(),
    currentBill: money(),
    lifetimeValue: integer(),
    /** From 1 (stays) to 10 (about to leave). */
    churnRank: integer(),
    revenueRank: text(),
    segmentScore: integer(),
    accountInfo: shownValues(),
    devicePlan: shownValues(),
    searchAccountNumber: foldedCopy("account_number"),
    searchBusinessName: foldedCopy("business_name"),
  },
  (t) => [
    index().on(t.segmentId),
    index("customer_account_words").using("gin", t.searchAccountNumber.op("gin_trgm_ops")),
    index("customer_business_words").using("gin", t.searchBusinessName.op("gin_trgm_ops")),
    pairsIndex("customer_account_pairs", t.searchAccountNumber),
    pairsIndex("customer_business_pairs", t.searchBusinessName),
  ],
);

export const verification = pgTable(
  "verification",
  { id: id(), personId: ofPerson(), kind: text().notNull(), name: text().notNull(), value: text().notNull() },
  (t) => [index().on(t.personId, t.kind)],
);

export const customerPayment = pgTable(
  "customer_payment",
  {
    id: id(),
    personId: ofPerson(),
    paidOn: date().notNull(),
    amount: money().notNull(),
    /** Such as "Cash" or "Credit Card". */
    method: text().notNull(),
    source: words(),
  },
  (t) => [index().on(t.personId), index().on(t.paidOn)],
);

/** A call with the customer. */
export const customerNote = pgTable(
  "customer_note",
  {
    id: id(),
    personId: ofPerson(),
    startedAt: moment().notNull(),
    endedAt: moment(),
    resolutionType: words(),
    workGroup: words(),
    resolutionCode: words(),
    text: words(),
    searchText: foldedCopy("text"),
  },
  (t) => [index().on(t.personId)],
);

export const customerAlert = pgTable(
  "customer_alert",
  {
    id: id(),
    personId: ofPerson(),
    sentOn: date().notNull(),
    contactMethod: words(),
    text: words(),
    searchText: foldedCopy("text"),
    /** Not settled yet. */
    isCurrent: boolean().notNull().default(false),
  },
  (t) => [index().on(t.personId)],
);

/** What an energy retailer knows besides. Each has a `customer` row too. */
export const energyCustomer = pgTable(
  "energy_customer",
  {
    personId: ofPerson().primaryKey(),
    /** The brand. */
    projectGroupId: owned(() => projectGroup.id),
    customerClass: text().$type<"Residential" | "C&I">().notNull().default("Residential"),
    meterNumber: words(),
    /** "Variable" or "Fixed". */
    planType: words(),
    /** The price of a kilowatt hour. */
    rate: numeric({ precision: 8, scale: 4, mode: "number" }),
    pmiScore: integer(),
    /** These two run from "Very Low" to "Very High". */
    churnLevel: words(),
    consumptionLevel: words(),
    /** Mean load in percent of the peak. */
    loadFactor: integer(),
    industry: words(),
    /** "On Flow" or "Terminated". */
    status: words(),
    source: words(),
    deviceName: words(),
    isSellIn: boolean().notNull().default(false),
  },
  (t) => [index().on(t.projectGroupId)],
);

export const dailyLoad = pgTable(
  "daily_load",
  {
    personId: ofPerson(),
    day: date().notNull(),
    /** Kilowatt hours of the hours 1 to 24. */
    loads: real().array().notNull(),
  },
  (t) => [primaryKey({ columns: [t.personId, t.day] }), index().on(t.day)],
);

export const loadCluster = pgTable(
  "load_cluster",
  { id: id(), projectGroupId: owned(() => projectGroup.id), name: text().notNull() },
  (t) => [index().on(t.projectGroupId)],
);

export const clusterMember = pgTable(
  "cluster_member",
  {
    personId: ofPerson(),
    /** 1 winter, 2 spring, 3 summer, 4 fall. */
    season: integer().notNull(),
    clusterId: owned(() => loadCluster.id),
  },
  (t) => [primaryKey({ columns: [t.personId, t.season] }), index().on(t.clusterId, t.season)],
);

export const claim = pgTable(
  "claim",
  {
    id: id(),
    projectId: owned(() => project.id),
    number: text().notNull(),
    serviceDate: date().notNull(),
    subModel: text().notNull(),
    score: integer().notNull(),
    keyFeatures: words(),
  },
  (t) => [index().on(t.projectId, t.score)],
);

export type PartyRole = "PATIENT" | "PROVIDER" | "INSURED" | "OTHER";

export const claimParty = pgTable(
  "claim_party",
  {
    claimId: owned(() => claim.id),
    role: text().$type<PartyRole>().notNull(),
    personId: ofPerson(),
    details: shownValues().notNull().default({}),
  },
  (t) => [primaryKey({ columns: [t.claimId, t.role] }), index().on(t.personId)],
);

export const trackedPerson = pgTable("tracked_person", { personId: ofPerson().primaryKey() });

export const socialAccount = pgTable(
  "social_account",
  {
    id: id(),
    personId: ofPerson(),
    /** In lower case. */
    network: text().notNull(),
    handle: text().notNull(),
    url: text(),
  },
  (t) => [index().on(t.personId)],
);

export const socialPost = pgTable(
  "social_post",
  {
    id: id(),
    personId: ofPerson(),
    network: text().notNull(),
    /** The network's own id of the post. */
    externalId: text().notNull(),
    postedAt: moment().notNull(),
    text: text().notNull(),
    searchText: foldedCopy("text"),
    /** E English, T the alternate language. */
    language: text().$type<"E" | "T">().notNull(),
    positiveScore: integer().notNull(),
    /** Without its sign. */
    negativeScore: integer().notNull(),
    wordCount: integer().notNull(),
  },
  (t) => [
    uniqueIndex().on(t.personId, t.network, t.externalId),
    index("social_post_words").using("gin", t.searchText.op("gin_trgm_ops")),
  ],
);
