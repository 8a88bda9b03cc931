import { type SQLWrapper, sql } from "drizzle-orm";
import { account } from "../tables/people";

export const loginInBrackets = sql<string>`'(' || ${account.loginName} || ')'`;

/** `mark`, which tells people of one name apart, where the name occurs more than once in the list. Else an empty text. */
export const markIfShared = (name: SQLWrapper, mark: SQLWrapper) =>
  sql<string>`case when count(*) over (partition by ${name}) > 1 then coalesce(${mark}, '') else '' end`;

/** How a list of accounts to choose from names them: the login name stands behind a name that occurs more than once. */
export const distinctName = sql<string>`rtrim(${account.userName} || ' ' || ${markIfShared(account.searchName, loginInBrackets)})`;
