import { and, eq, isNotNull, isNull, type SQL, type SQLWrapper, sql } from "drizzle-orm";
import type { AnyPgColumn, PgTable } from "drizzle-orm/pg-core";
import { genderWords } from "../customers/shared";
import { shownLabel } from "../lookup-lists/shared";
import { english } from "../reference/languages";
import { englishUserType, userTypesInEnglish } from "../reference/user-types";
import {
  customer,
  customerAlert,
  customerNote,
  customerPayment,
  customerSegment,
  energyCustomer,
} from "../tables/customers";
import { department, lookupLabel } from "../tables/lookup-lists";
import { account, person, userType } from "../tables/people";

// A rule names people, so no source may touch a concern, a password or an identity number.

export type FieldType = "number" | "text" | "date";

export interface Field {
  /** Saved rules hold it: never change or reuse one. */
  id: number;
  name: string;
  type: FieldType;
  value(timeZone: string): SQLWrapper;
  /** The stored folded copy of a text, where there is one. */
  folded?: AnyPgColumn;
  /** What people see and type, by the stored value. A rule may hold either. */
  words?: Record<string, string>;
  /** Of a text with several names: whether one of them passes. `isWhole` says that the test takes whole names. */
  someName?(passes: (name: SQLWrapper) => SQL, rule: { isWhole: boolean; clientId: number }): SQL;
}

const field = (type: FieldType) => (id: number, name: string, value: SQLWrapper, folded?: AnyPgColumn) =>
  ({ id, name, type, value: () => value, folded }) satisfies Field;
const [number, text, date] = [field("number"), field("text"), field("date")];

const dayOf = (id: number, name: string, moment: AnyPgColumn): Field => ({
  ...date(id, name, moment),
  value: (timeZone) => sql`(${moment} at time zone ${timeZone})::date`,
});

/**
 * Renaming a department changes its labels only, and saved rules may hold its base name, which counts until another one
 * is called so. Parts of names are not looked for in the translations, which would select people by words that the
 * administrator never saw. The departments are looked up once, not for each person.
 */
const departmentName: Field = {
  ...text(303, "Department", shownLabel("department", department, english)),
  someName: (passes, { isWhole, clientId }) => sql`${person.departmentId} in (
    with called as (
      select ${department.id}, ${lookupLabel.text} as name, ${lookupLabel.searchText} from ${department}
      join ${lookupLabel} on ${lookupLabel.kind} = 'department' and ${lookupLabel.entryId} = ${department.id}
      where ${department.clientId} = ${clientId} and ${isWhole ? sql`true` : eq(lookupLabel.languageId, english)})
    select id from called where ${passes(sql`name`)}
    union all select ${department.id} from ${department} where ${department.clientId} = ${clientId}
      and ${passes(department.name)} and ${department.searchName} not in (select search_text from called))`,
};

/** Administrators read user types in their own language, and type them so. */
const userTypeField: Field = {
  ...text(302, "User Type", englishUserType),
  someName: (passes, { isWhole }) =>
    isWhole
      ? sql`${englishUserType} in (
          select english from jsonb_to_recordset(${JSON.stringify(userTypesInEnglish())}::text::jsonb)
            as known(name text, english text) where ${passes(sql`name`)})`
      : passes(englishUserType),
};

/** One row a person, with the columns of every source. The planner drops the joins that a query does not use. */
export const everybody = sql`${person}
  left join ${customer} on ${customer.personId} = ${person.id}
  left join ${customerSegment} on ${customerSegment.id} = ${customer.segmentId}
  left join ${energyCustomer} on ${energyCustomer.personId} = ${person.id}
  left join ${account} on ${account.id} = ${person.accountId}
  left join ${userType} on ${userType.id} = ${account.userTypeId}
  left join ${department} on ${department.id} = ${person.departmentId}`;

const personFields = [
  text(1, "First Name", person.firstName, person.searchFirstName),
  text(2, "Last Name", person.lastName, person.searchLastName),
  { ...text(3, "Gender", person.gender), words: genderWords },
  date(4, "Date of Birth", person.dateOfBirth),
  text(5, "City", person.city, person.searchCity),
  text(6, "State", person.state),
  text(7, "Zip", person.zip),
];

const accountFields = [
  text(101, "Account Number", customer.accountNumber, customer.searchAccountNumber),
  ...personFields,
  text(102, "E-mail", person.email, person.searchEmail),
  text(103, "Cell Phone", person.cellPhone),
  text(104, "Business Name", customer.businessName, customer.searchBusinessName),
  text(105, "Segment", customerSegment.name),
  date(106, "Customer Since", customer.customerSince),
  number(107, "Current Bill", customer.currentBill),
];

export interface Source {
  /** Which rows of `everybody` belong to it. */
  holds: SQL | undefined;
  /** The person's id in the source's own table. Targets join on it, so that they can narrow that table first. */
  personId: AnyPgColumn;
  fields: Field[];
}

export const sources = new Map<string, Source>([
  [
    "Customers",
    {
      holds: and(isNotNull(customer.personId), isNull(person.accountId)),
      personId: customer.personId,
      fields: [
        ...accountFields,
        text(108, "Language", customer.language),
        number(109, "Lifetime Value", customer.lifetimeValue),
        number(110, "Churn Rank", customer.churnRank),
        text(111, "Revenue Rank", customer.revenueRank),
        number(112, "Segment Score", customer.segmentScore),
      ],
    },
  ],
  [
    "Energy customers",
    {
      holds: and(isNotNull(energyCustomer.personId), isNull(person.accountId)),
      personId: energyCustomer.personId,
      fields: [
        ...accountFields,
        text(201, "Customer Class", energyCustomer.customerClass),
        text(202, "Plan Type", energyCustomer.planType),
        number(203, "Rate", energyCustomer.rate),
        number(204, "PMI Score", energyCustomer.pmiScore),
        text(205, "Churn Level", energyCustomer.churnLevel),
        text(206, "Consumption Level", energyCustomer.consumptionLevel),
        number(207, "Load Factor", energyCustomer.loadFactor),
        text(208, "Industry", energyCustomer.industry),
        text(209, "Status", energyCustomer.status),
      ],
    },
  ],
  [
    "Members",
    {
      holds: eq(account.active, true),
      personId: person.id,
      fields: [
        ...personFields,
        text(301, "Member E-mail", account.emailId),
        userTypeField,
        departmentName,
        dayOf(304, "Member Since", account.createdAt),
      ],
    },
  ],
]);

export interface Target {
  table: PgTable & { personId: AnyPgColumn };
  fields: Field[];
}

export const targets = new Map<string, Target>([
  [
    "Payments",
    {
      table: customerPayment,
      fields: [
        number(401, "Payment Amount", customerPayment.amount),
        date(402, "Payment Date", customerPayment.paidOn),
        text(403, "Payment Method", customerPayment.method),
        text(404, "Payment Source", customerPayment.source),
      ],
    },
  ],
  [
    "Notes",
    {
      table: customerNote,
      fields: [
        text(501, "Note Text", customerNote.text, customerNote.searchText),
        dayOf(502, "Note Date", customerNote.startedAt),
        text(503, "Resolution Type", customerNote.resolutionType),
        text(504, "Work Group", customerNote.workGroup),
      ],
    },
  ],
  [
    "Alerts",
    {
      table: customerAlert,
      fields: [
        text(601, "Alert Text", customerAlert.text, customerAlert.searchText),
        date(602, "Alert Date", customerAlert.sentOn),
        text(603, "Contact Method", customerAlert.contactMethod),
      ],
    },
  ],
]);

export const fieldOf = (owner: { fields: Field[] } | undefined, id: number | undefined) =>
  owner?.fields.find((field) => field.id === id);
