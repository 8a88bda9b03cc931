import { type SQLWrapper, sql } from "drizzle-orm";
import { alias } from "drizzle-orm/pg-core";
import { lettersOf } from "../tables/columns";
import { account, person } from "../tables/people";

export const loginInBrackets = sql<string>`'(' || ${account.loginName} || ')'`;

/** `mark`, which tells people of one name apart, where the name occurs more than once in the list. Else an empty text. */
export const markIfShared = (name: SQLWrapper, mark: SQLWrapper) =>
  sql<string>`case when count(*) over (partition by ${lettersOf(name)}) > 1 then coalesce(${mark}, '') else '' end`;

/** How a list of accounts to choose from names them: the login name stands behind a name that occurs more than once. */
export const distinctName = sql<string>`rtrim(${account.userName} || ' ' || ${markIfShared(account.searchName, loginInBrackets)})`;

const namesake = alias(account, "namesake");

/**
 * The login name in brackets where somebody else in the organisation has the name of `account`, else null: for lists of other
 * things than people. Stakeholders stand apart by a word of their own. An account whose place another one has taken has no
 * person record, and no login name to show.
 */
export const loginIfNamesake = sql<string | null>`(
  select ${loginInBrackets} from ${person} where ${person.accountId} = ${account.id} and exists (
    select from ${account} namesake join ${person} other on other.account_id = ${namesake.id}
    where ${namesake.clientId} = ${account.clientId} and ${lettersOf(namesake.searchName)} = ${lettersOf(account.searchName)}
      and ${namesake.id} <> ${account.id} and ${namesake.isStakeholder} = ${account.isStakeholder})
  limit 1)`;
