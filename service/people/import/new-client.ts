import { and, eq, isNotNull, notInArray, or } from "drizzle-orm";
import type { Db } from "../../core/database";
import { Refusal } from "../../core/refusal";
import { mapInSlices } from "../../core/slices";
import { widthlessKey } from "../../core/text";
import type { Caller } from "../../requests/caller";
import { client, project } from "../../tables/clients";
import { account } from "../../tables/people";
import type { Row } from "./cells";

const severalClients = () =>
  new Refusal(
    400,
    "It is not clear which organization this list is for. Import the people of each organization from a separate file. For a new organization, fill in Company Name in every row. If it is filled in already, send the manager there an invite code: the manager can then import the file.",
    { messageKey: "people_severalClients" },
  );

/**
 * The companies that the operator's workbook may name: the own client's, and new clients'. A client whose administrator
 * has come in never counts, since anybody can found one and give a project any name. Nor does one that was switched off.
 */
function companiesFor(db: Db, { clientId }: Caller) {
  // Founders have proved their address, even before they sign in.
  const hasComeIn = or(isNotNull(account.provedEmail), isNotNull(account.firstSignInAt));
  const administered = db
    .select({ id: account.clientId })
    .from(account)
    .where(and(eq(account.isAdmin, true), hasComeIn));
  return db
    .select({ clientId: project.clientId, name: project.name })
    .from(project)
    .innerJoin(client, and(eq(client.id, project.clientId), eq(client.active, true)))
    .where(or(eq(client.id, clientId), notInArray(client.id, administered)));
}

/** The client that the operator has just set up, where a workbook is for it alone: the pages send the own client only. */
export async function newClientNamed(db: Db, caller: Caller, rows: Row[]) {
  if (!caller.isOperator) return undefined;
  const companyKeys = await mapInSlices(rows, ({ cells }) => {
    const company = widthlessKey(cells.schoolName);
    // What has neither an address nor a company is a footer.
    return company || cells.email.includes("@") ? [company] : [];
  });
  const named = new Set(companyKeys.flat());
  const lacksCompany = named.delete("");
  const companies = new Map<number, Set<string>>();
  for (const { clientId, name } of await companiesFor(db, caller))
    companies.set(clientId, (companies.get(clientId) ?? new Set()).add(widthlessKey(name)));
  const withAny = [...companies.keys()].filter((id) =>
    [...(companies.get(id) ?? [])].some((own) => named.has(own)),
  );
  const withAll = withAny.filter((id) => [...named].every((company) => companies.get(id)?.has(company)));
  const [found = caller.clientId, ...others] = withAll.length > 0 ? withAll : withAny;
  if (found === caller.clientId && others.length === 0) return undefined;
  // The own list may name a company that is not created yet, and its people must not be invited elsewhere. Of a new client's
  // list in which some rows name none, only the others would go in, and the first manager among them administers it.
  if (others.length > 0 || withAny.includes(caller.clientId) || lacksCompany) throw severalClients();
  return found;
}
