import { sql } from "drizzle-orm";
import { account, userType, userTypeIds } from "../tables/people";
import { additions, languages } from "./languages";

export const userTypes = [
  { id: 1, code: "ST", name: "Employee" },
  { id: 2, code: "TH", name: "Team Lead" },
  { id: 3, code: "HM", name: "Manager" },
] as const;
type Code = (typeof userTypes)[number]["code"];

const nameIn = (languageCode: string, code: Code) => additions()[languageCode]?.[`userType_${code}`];

/** A column of `user_type`: its name as people read it. The stored one is English. */
export function userTypeName(languageId: number) {
  const { code = "" } = languages.find(({ id }) => id === languageId) ?? {};
  const names = userTypes.map((type) => sql`when ${type.code} then ${nameIn(code, type.code) ?? type.name}`);
  return sql<string>`case ${userType.code} ${sql.join(names, sql` `)} else ${userType.name} end`;
}

/** A condition on `account`: whoever has joined from outside, under any name, is stored under an employee's type. */
export const hasMerelyJoined = sql`(${account.isStakeholder} and ${account.userTypeId} = ${userTypeIds.ST})`;

/** In English, from `user_type` and its `account`. */
export const englishUserType = sql<string>`case when ${hasMerelyJoined} then 'Stakeholder' else ${userType.name} end`;

/** Spreadsheets may name a user type in any language. */
export const userTypeNames = () =>
  languages.flatMap((language) =>
    userTypes.map(({ code }) => ({ name: nameIn(language.code, code) ?? "", value: code })),
  );

/** Every name of `englishUserType`, with the English one. */
export const userTypesInEnglish = () => [
  ...userTypeNames().map(({ name, value }) => ({
    name,
    english: userTypes.find(({ code }) => code === value)?.name,
  })),
  ...languages.map(({ code }) => ({ name: additions()[code]?.people_stakeholder, english: "Stakeholder" })),
];
