/*
 * Fills the database with demo concerns and notices, dated back from the present. The accounts,
 * categories, locations and actions must already be there: readLists loads them once into maps,
 * and a name that is missing stops the run with an error. addStory derives the status and read
 * flags of a concern from its story, inserts it with its talk, and leaves responses and status
 * moves to addWork. Nothing is looked up or cleared beforehand, so a second run adds everything
 * again.
 */
import type { Db } from "../core/database";
import { daysAgo } from "../core/days";
import {
  type ConcernStatus,
  concern,
  concernEntry,
  concernMove,
  concernResponse,
  notice,
  noticeRecipient,
} from "../tables/concerns";
import { category, incidentLocation, reportAction } from "../tables/lookup-lists";
import { account } from "../tables/people";
import { openStories } from "./demo-open";
import { settledStories } from "./demo-settled";

/** One concern and what became of it. People are named by their login names, times in hours after the report. */
export interface Story {
  /**
   * Also decides the organisation and project of the concern, and with them which categories,
   * locations and actions can be found.
   */
  by: string;
  daysOld: number;
  about: [category: string, location: string];
  text: string;
  /** Under the reporter's own name. */
  isOpen?: boolean;
  /**
   * Oldest first, since the last item is taken for the latest. The name "reporter" means whoever
   * the story is by, not the account with that login name.
   */
  talk?: [who: string, hours: number, text: string][];
  /**
   * Oldest first as well. An action that closes has to be the last one, or the stored status and
   * the recorded moves would disagree.
   */
  done?: [action: string, who: string, hours: number, comment: string][];
  junkBy?: string;
}

const hour = 3600_000;
const after = (start: Date, hours: number) => new Date(start.getTime() + hours * hour);

interface Lists {
  people: Map<string, { id: number; clientId: number; projectId: number }>;
  /** Each by organisation and base name, as in "11 Canteen". */
  categories: Map<string, number>;
  locations: Map<string, number>;
  actions: Map<string, number>;
}

/**
 * Fails loudly, so that a misspelt name in a story does not end up as a missing reference.
 */
function found<T>(map: Map<string, T>, key: string): T {
  const value = map.get(key);
  if (!value) throw new Error(`The demo organisation has no "${key}".`);
  return value;
}

async function readLists(db: Db): Promise<Lists> {
  // The organisation's id in the key keeps apart equal names in different organisations.
  const entries = async (table: typeof category | typeof incidentLocation | typeof reportAction) =>
    new Map((await db.select().from(table)).map((row) => [`${row.clientId} ${row.name}`, row.id]));
  return {
    people: new Map((await db.select().from(account)).map((row) => [row.loginName, row])),
    categories: await entries(category),
    locations: await entries(incidentLocation),
    actions: await entries(reportAction),
  };
}

const closes = (action: string) => action.startsWith("closeConversation");

/**
 * Has to give the status at which the moves in addWork end. An "Investigation started" alone gives
 * Pending; with "closeConversation2" after it, Closed.
 */
function statusOf({ done = [], junkBy }: Story): ConcernStatus {
  if (junkBy) return "Junk";
  if (done.length === 0) return "New";
  return done.some(([action]) => closes(action)) ? "Closed" : "Pending";
}

async function addStory(db: Db, story: Story, lists: Lists) {
  const { id: reporterId, clientId, projectId } = found(lists.people, story.by);
  const { talk = [], done = [], about } = story;
  const start = daysAgo(story.daysOld);
  const lastHours = talk.at(-1)?.[1] ?? 0;
  // Stays 0 without a later answer, which stands for the report itself.
  const [, lastAnswer = 0] = talk.findLast(([who]) => who === "reporter") ?? [];
  const lastAction = done.at(-1)?.[2] ?? 0;
  const lastEntryAt = after(start, Math.max(lastHours, lastAction));
  // A fresh report compares 0 with 0 and counts as the reporter's word. With talk at 3, 20 and 44
  // hours, the reporter's 20 is behind 44, so a responder wrote last.
  const reporterWroteLast = lastAnswer >= Math.max(lastHours, lastAction);
  const isUnread = reporterWroteLast && !story.junkBy;
  // Answers older than two days count as read. One given 5 hours into a story 1.3 days old is
  // about 1.1 days old, and so still unread.
  const readByReporter = reporterWroteLast || lastEntryAt < daysAgo(2);
  const [row] = await db
    .insert(concern)
    .values({
      clientId,
      projectId,
      reporterId,
      anonymous: !story.isOpen,
      categoryId: found(lists.categories, `${clientId} ${about[0]}`),
      locationId: found(lists.locations, `${clientId} ${about[1]}`),
      text: story.text,
      languageId: 1,
      status: statusOf(story),
      statusChangedAt: after(start, lastAction),
      reporterMayAnswer: talk.some(([who]) => who !== "reporter"),
      readByReporter,
      reporterReadAt: readByReporter ? lastEntryAt : null,
      readByResponder: !isUnread,
      news: Number(isUnread && talk.length > 0),
      createdAt: start,
      lastEntryAt,
      reporterActedAt: after(start, lastAnswer),
    })
    .returning({ id: concern.id });
  const concernId = row?.id ?? 0;
  for (const [who, hours, text] of talk) {
    const side = who === "reporter" ? "reporter" : "responder";
    const authorId = side === "reporter" ? reporterId : found(lists.people, who).id;
    await db.insert(concernEntry).values({ concernId, side, authorId, text, createdAt: after(start, hours) });
  }
  await addWork(db, concernId, story, (action) => found(lists.actions, `${clientId} ${action}`), lists);
}

/** What responders did, and how the concern moved by it. */
async function addWork(
  db: Db,
  concernId: number,
  { daysOld, done = [], junkBy }: Story,
  actionId: (name: string) => number,
  { people }: Lists,
) {
  const start = daysAgo(daysOld);
  let from: ConcernStatus = "New";
  // Records a move only when the status changes: of two Pending actions in a row, only the first
  // leaves one. The shared variable holds the status reached so far, so the calls must be awaited
  // in order.
  const move = async (to: ConcernStatus, reason: string, byId: number, comment: string, at: Date) => {
    if (to !== from) await db.insert(concernMove).values({ concernId, from, to, reason, byId, comment, at });
    from = to;
  };
  for (const [action, who, hours, comment] of done) {
    const byId = found(people, who).id;
    const createdAt = after(start, hours);
    const closedConcern = closes(action);
    await db
      .insert(concernResponse)
      .values({ concernId, actionId: actionId(action), comment, byId, createdAt, closedConcern });
    // Carries the same time as the response, which entriesOf relies on to show the event right
    // after it.
    await move(closedConcern ? "Closed" : "Pending", action, byId, comment, createdAt);
  }
  // Always two hours after the report, whatever the story says, so it fits stories without any
  // work done.
  if (junkBy)
    await move("Junk", "fwdHeadmaster", found(people, junkBy).id, "This is junk message.", after(start, 2));
}

const notices = [
  {
    from: "admin",
    daysOld: 1.5,
    title: "Who reads what you write",
    text: "Your concern is read by the team leads and managers of your site, and by those above them. When you report anonymously, they do not see your name.",
  },
  {
    from: "admin",
    daysOld: 16.2,
    title: "New contact persons",
    text: "Helen Brandt and Jonas Petrov now answer the concerns of the head office. You can still write at any hour.",
  },
  {
    from: "manager.k",
    daysOld: 6.3,
    title: "Welcome",
    text: "From today you can raise concerns here, from your phone too.",
  },
];

async function addNotices(db: Db, { people }: Lists) {
  for (const { from, daysOld, title, text } of notices) {
    const { clientId } = found(people, from);
    const [row] = await db
      .insert(notice)
      .values({ clientId, title, text, createdAt: daysAgo(daysOld) })
      .returning({ id: notice.id });
    const noticeId = row?.id ?? 0;
    // Older notices were read a day after they were sent: one from 16.2 days ago was read 15.2
    // days ago. Newer ones stay unread.
    const readAt = daysOld > 2 ? daysAgo(daysOld - 1) : null;
    // Everybody in the sender's organisation, the sender included, so the list is never empty.
    const recipients = [...people.values()].filter((person) => person.clientId === clientId);
    await db
      .insert(noticeRecipient)
      .values(recipients.map(({ id }) => ({ noticeId, accountId: id, readAt })));
  }
}

export async function addConcerns(db: Db) {
  const lists = await readLists(db);
  // Oldest first: numbers grow with time.
  const stories = [...openStories, ...settledStories].sort((a, b) => b.daysOld - a.daysOld);
  // One at a time, because parallel inserts could mix up the order of the numbers.
  for (const story of stories) await addStory(db, story, lists);
  await addNotices(db, lists);
}
