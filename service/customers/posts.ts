/*
 * Stores scored posts of a person's accounts and reads them back as a page or as sums.
 * `extractPosts` fetches and inserts the posts account by account, with the scores that
 * `scoredPost` adds. Both reads join the person to apply the project's condition, so a caller's
 * filter can only narrow the result within that project.
 */
import { and, desc, eq, type SQL, type SQLWrapper, sql } from "drizzle-orm";
import type { Db } from "../core/database";
import type { RowWindow } from "../core/search";
import { socialAccount, socialPost } from "../tables/customers";
import { person } from "../tables/people";
import { inProject } from "./scope";
import { scoreOf } from "./sentiment";
import type { NetworkPost, SocialNetwork } from "./social-network";

export const accountsOn = (db: Db, personId: number, network: string) =>
  db
    .select()
    .from(socialAccount)
    .where(and(eq(socialAccount.personId, personId), eq(socialAccount.network, network)));

export function scoredPost({ personId, network }: { personId: number; network: string }, post: NetworkPost) {
  // Only the exact code "en" selects the English word list; any other code is stored and scored as
  // "T".
  const language = post.language === "en" ? ("E" as const) : ("T" as const);
  const { id: externalId, postedAt, text } = post;
  return { personId, network, externalId, postedAt, text, language, ...scoreOf(text, language) };
}

/** Copies and scores the posts of a person that are not here yet. */
export async function extractPosts(db: Db, source: SocialNetwork, personId: number, network: string) {
  for (const account of await accountsOn(db, personId, network)) {
    const posts = (await source.postsOf(network, account.handle)).map((post) => scoredPost(account, post));
    // Drizzle throws on an insert without values, hence the check. Rows that conflict with a
    // stored one are skipped, so an extraction can be repeated.
    if (posts.length > 0) await db.insert(socialPost).values(posts).onConflictDoNothing();
  }
}

/**
 * The id settles the order of posts with the same time, so that consecutive windows neither repeat
 * nor skip one.
 */
export const findPosts = (db: Db, projectId: number, filter: SQL | undefined, { offset, limit }: RowWindow) =>
  db
    .select({ post: socialPost })
    .from(socialPost)
    .innerJoin(person, eq(person.id, socialPost.personId))
    .where(and(inProject(projectId), filter))
    .orderBy(desc(socialPost.postedAt), desc(socialPost.id))
    .offset(offset)
    .limit(limit);

/**
 * A sum over no rows is null in SQL, which becomes 0 here.
 */
const total = (column: SQLWrapper) => sql`coalesce(sum(${column}), 0)`.mapWith(Number);

export const sumScores = (db: Db, projectId: number, filter: SQL | undefined) =>
  db
    .select({ posScore: total(socialPost.positiveScore), negScore: total(socialPost.negativeScore) })
    .from(socialPost)
    .innerJoin(person, eq(person.id, socialPost.personId))
    .where(and(inProject(projectId), filter));
