/*
 * Copies a person's posts from a social network into the database, and answers searches and score
 * sums from the stored rows. Both reads claim the project first and then build their condition
 * with `postFilter`, so they agree on what a person or a text selects. The search narrows this
 * further by language and by a window of rows.
 */
import { and, eq } from "drizzle-orm";
import type { customers } from "../../contract/customers";
import { type Db, single } from "../core/database";
import { shownMoment } from "../core/dates";
import { notAllowed, Refusal } from "../core/refusal";
import { contains, rowWindow } from "../core/search";
import type { Handlers } from "../requests/endpoints";
import { ALL, claimedProject } from "../requests/scope";
import { socialPost } from "../tables/customers";
import { highlighted } from "./highlight";
import { extractPosts, findPosts, sumScores } from "./posts";
import { trackedPersonIn } from "./scope";
import { networkOf } from "./social-network";
import { permittedSource } from "./tracker";

/** The posts of one network: a person's, or without one those that hold a text. */
async function postFilter(
  db: Db,
  projectId: number,
  asked: { id: number; sourceType: string },
  text: string,
) {
  // With the id `ALL` the text selects the posts. With any other id the text is ignored, and the
  // person must be tracked in the project, or `trackedPersonIn` throws before a post is read.
  return and(
    eq(socialPost.network, networkOf(asked.sourceType)),
    asked.id === ALL
      ? contains(socialPost.searchText, text)
      : eq(socialPost.personId, (await trackedPersonIn(db, projectId, asked.id)).id),
  );
}

export const listeningHandlers: Handlers<typeof customers>["restListenWsUrl"] = {
  insertTopicsBySourceType: async (call) => {
    // `topics` carries the id of one person here.
    const { topics: personId, sourceType } = call.body;
    const source = await permittedSource(call, personId);
    // This must stay ahead of the extraction, which needs a source to fetch from.
    if (!source) throw notAllowed();
    await extractPosts(call.db, source, personId, networkOf(sourceType));
    return {};
  },
  getSearchResult: async ({ db, caller, body }) => {
    const { id: projectId, timeZone } = await claimedProject(db, caller, body);
    const { searchLanguage: language, searchedTopic } = body;
    // Any language other than "E" or "T" leaves an undefined condition, which `and` drops, so
    // posts of both languages are found.
    const filter = and(
      await postFilter(db, projectId, body, searchedTopic),
      language === "E" || language === "T" ? eq(socialPost.language, language) : undefined,
    );
    const found = await findPosts(db, projectId, filter, rowWindow(body.startPage, body.endPage));
    if (found.length === 0) throw new Refusal(200, "No Records Found", { columns: [] });
    return {
      columns: found.map(({ post }) => ({
        commentPostedOn: shownMoment(post.postedAt, "both", { languageId: 1, timeZone }),
        commentText: post.text,
        highlightedText: body.id === ALL ? highlighted(post.text, searchedTopic) : null,
        projectDataId: post.id,
        positiveScore: post.positiveScore,
        negativeScore: post.negativeScore,
        wordCountScore: post.wordCount === 1 ? "1 word" : `${post.wordCount} words`,
      })),
    };
  },
  sumOfScores: async ({ db, caller, body }) => {
    const { id: projectId } = await claimedProject(db, caller, body);
    // `flag` carries the searched text. The aggregate has no grouping and so yields exactly one
    // row, even without posts, which is what `single` relies on.
    const sums = single(await sumScores(db, projectId, await postFilter(db, projectId, body, body.flag)));
    // Negative scores are stored as positive amounts, hence the subtraction: 5 and 3 give 2.
    return { score: { ...sums, finalScore: sums.posScore - sums.negScore } };
  },
};
