import { and, eq, isNull, or, sql } from "drizzle-orm";
import type { Db } from "../core/database";
import { arrive } from "../identity/arrivals";
import { accountsNamed, hasProved, type NamedAccount } from "../identity/named-accounts";
import { client } from "../tables/clients";
import { externalIdentity } from "../tables/identity";
import { account } from "../tables/people";
import { type Member, memberBy } from "./queries";

/** Remembers who has come by an identity. An account has one of each kind: its address may pass to somebody else. */
async function remember(tx: Db, subject: string, accountId: number) {
  const kind = subject.slice(0, subject.indexOf(":") + 1);
  const isOfKind = sql`${externalIdentity.accountId} = ${accountId} and starts_with(${externalIdentity.subject}, ${kind})`;
  await tx.delete(externalIdentity).where(isOfKind);
  await tx
    .insert(externalIdentity)
    .values({ subject, accountId })
    .onConflictDoUpdate({ target: externalIdentity.subject, set: { accountId } });
}

/** An employee may have joined another organisation as a stakeholder. */
const isEmployed = ({ account, client }: NamedAccount) => client.isReleased && !account.isStakeholder;

/**
 * Whom another identity server or the HR portal has signed in: who has come by this identity before, else who has proved
 * one of the names for which it vouches, or is on record with it in an organisation that the operator knows.
 */
export async function memberOfIdentity(
  db: Db,
  subject: string,
  names: string[],
  mayOpen: (member: Member) => boolean = () => true,
): Promise<Member | undefined> {
  const [known] = await db.select().from(externalIdentity).where(eq(externalIdentity.subject, subject));
  const member = known && (await memberBy(db, known.accountId));
  if (member?.account.active && member.client.active && mayOpen(member)) return member;
  const isOnRecord = eq(client.isReleased, true);
  for (const name of names) {
    // Members pick plain login names themselves, so one that is in use may be a namesake's.
    const counts = name.includes("@")
      ? or(hasProved(name), isOnRecord)
      : and(isOnRecord, isNull(account.firstSignInAt), isNull(account.provedEmail));
    const found = await accountsNamed(db, name, counts);
    const open = found.filter(({ account, client }) => account.active && client.active);
    const named = open.find(isEmployed) ?? open[0] ?? found[0];
    const candidate = named && (await memberBy(db, named.account.id));
    if (!candidate || !mayOpen(candidate)) continue;
    if (!open.includes(named)) return candidate;
    return db.transaction(async (tx) => {
      const id = await arrive(tx, candidate.account.id, name);
      await remember(tx, subject, id);
      return memberBy(tx, id);
    });
  }
}
