import { Type } from "@sinclair/typebox";
import { endpoint, Flag, Id, list, maybe, nullable, Text } from "../endpoint";
import { ActiveFilter, context, rowRange, someTexts, texts } from "../fields";

const tracks = { pages: ["poitracker"] } as const;
const readsPosts = { pages: ["poitracker", "socialMediaData"] } as const;

/** Networks and user names are two lists joined by commas, position by position. */
export const trackedRow = Type.Object({
  poiId: Id,
  ...texts("firstName", "middleName", "lastName", "fullName", "socialMediaType", "socialMediaRefId")
    .properties,
  active: Flag,
});
const trackerRows = { ...context, ...rowRange };
const typedPerson = {
  firstName: Text(200),
  lastName: Text(200),
  socialMediaRefId: Text(200),
  ...context,
  active: ActiveFilter,
};
const sourceType = Type.Union([Type.Literal("POI_TWITTER"), Type.Literal("POI_INSTAGRAM")]);

export const tracker = {
  getPoiTrackerList: endpoint(
    tracks,
    { ...trackerRows, active: ActiveFilter },
    { poiTracker: list(trackedRow) },
  ),
  getTrackerPoiSearchList: endpoint(
    tracks,
    {
      ...trackerRows,
      searchBy: Text(1),
      poiTracker: Type.Object({ ...typedPerson, socialMediaType: Text(50) }),
    },
    { poiTrackers: list(trackedRow) },
  ),
  /** Adds a person with a Twitter user name. */
  savePoiTracker: endpoint(
    tracks,
    { ...context, poiTracker: Type.Object({ ...typedPerson, poiId: Type.Literal(0) }) },
    {},
  ),
  checkSocialDataExtractionPermission: endpoint(
    tracks,
    { ...context, poiId: Id, sourceType },
    { isExtractionPermission: Type.Boolean() },
  ),
};

export const listening = {
  /** `topics` is the person's id. */
  insertTopicsBySourceType: endpoint(tracks, { ...context, topics: Id, sourceType }, {}),
  /** The posts of the person `id`, or with -1 those that hold `searchedTopic`. 200 when there are none. */
  getSearchResult: endpoint(
    readsPosts,
    {
      id: Id,
      ...context,
      sourceType,
      searchedTopic: Text(),
      startPage: Id,
      endPage: Id,
      searchLanguage: maybe(Text(1)),
      ...someTexts(
        "resultValue",
        "updatedPost",
        "advancedSearchWord",
        "commentValue",
        "sortType",
        "searchType",
        "analyticValue",
      ).properties,
    },
    {
      columns: list(
        Type.Object({
          ...texts("commentPostedOn", "commentText", "wordCountScore").properties,
          /** Markup: the escaped text with each match in a `mark`. */
          highlightedText: nullable(Type.String()),
          projectDataId: Id,
          positiveScore: Type.Number(),
          negativeScore: Type.Number(),
        }),
      ),
    },
  ),
  /** `flag` is the searched text. */
  sumOfScores: endpoint(
    readsPosts,
    { id: Id, projectId: Id, sourceType, flag: Text() },
    {
      score: Type.Object({ finalScore: Type.Number(), posScore: Type.Number(), negScore: Type.Number() }),
    },
  ),
};
