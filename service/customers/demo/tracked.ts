import type { Db } from "../../core/database";
import { socialAccount, socialPost, trackedPerson } from "../../tables/customers";
import { scoredPost } from "../posts";
import { standInNetwork } from "./network";
import { insertAll, insertPeople } from "./tools";

const networks = [
  ["twitter", "instagram"],
  ["twitter"],
  ["instagram", "twitter"],
  ["twitter", "facebook"],
  ["instagram"],
];

/** Every twelfth is inactive. The posts of every other one have been extracted before. */
export async function addTrackedPeople(
  db: Db,
  place: { clientId: number; projectId: number },
  known: { name: string; handle: string }[],
) {
  const people = await insertPeople(
    db,
    known.map(({ name }, i) => {
      // Only the first word is the first name: Dev Anand Rao gets the last name Anand Rao.
      const [firstName = "", ...rest] = name.split(" ");
      return { ...place, firstName, lastName: rest.join(" "), active: i % 12 !== 11 };
    }),
  );
  // Keeps one list of accounts for each person, so that the choice of every other one below counts
  // people and not accounts.
  const accounts = people.map(({ id: personId }, i) =>
    (networks[i % networks.length] ?? []).map((network) => ({
      personId,
      network,
      handle: String(known[i]?.handle),
    })),
  );
  await insertAll(
    db,
    trackedPerson,
    people.map(({ id }) => ({ personId: id })),
  );
  await insertAll(db, socialAccount, accounts.flat());
  const extracted = accounts.filter((_, i) => i % 2 === 0).flat();
  const posts = await Promise.all(
    extracted.map(async (account) =>
      (await standInNetwork.postsOf(account.network, account.handle)).map((post) =>
        scoredPost(account, post),
      ),
    ),
  );
  await insertAll(db, socialPost, posts.flat());
}
