/*
 * Fills a database with sample data for notices: phones, escalation methods, a mail template,
 * events with reply options, links with 200 days of clicks, and holiday notices that are over.
 * addDemoNotices is the entry point and its order matters, as events name the methods and the
 * template by id, and options name an event. Risk types, segments and resolutions are looked up by
 * name, so they have to be there before. Ids are fixed so that rows and tests can refer to them,
 * while dates are counted back from today so that the charts stay filled.
 */
import { and, eq } from "drizzle-orm";
import { type Db, single } from "../core/database";
import { daysAgo, utcDay } from "../core/days";
import { seededRandom } from "../core/seeded-random";
import { demoRules } from "../rules/shared";
import { holidayNotice } from "../tables/concerns";
import { customerSegment } from "../tables/customers";
import { resolutionOption, riskType } from "../tables/lookup-lists";
import {
  escalationMethod,
  eventOption,
  linkClicks,
  mailTemplate,
  notificationEvent,
  trackedLink,
} from "../tables/notices";
import { pushDevice } from "../tables/sign-in";
import { layOut } from "./templates";

const headOffice = { clientId: 11, projectId: 21 };
/**
 * Ids of escalation methods that addDemoNotices inserts. They are constants because addEvents
 * refers to the same rows.
 */
const [mailThenCall, textTwice] = [51, 52];
/**
 * The same number as an escalation method above, but in another table, so the two do not clash.
 */
const plansTemplate = 51;
/** The active event whose rules select a few customers with addresses. */
export const demoEventId = 53;

/**
 * The order has an effect: addClicks numbers the keys by it, from demo1 to demo3, and gives the
 * earlier links more clicks.
 */
const links = {
  offer: "https://www.norvale.example/loyalty",
  pay: "https://www.norvale.example/pay",
  plans: "https://www.norvale.example/plans",
};

const day = (ago: number) => utcDay(daysAgo(ago));

/**
 * Each pair is a contact method and its number of attempts, and its position becomes the order.
 * steps([1, 1], [2, 2]) gives orders "1" and "2" with attempts "1" and "2". Apart from the method
 * id the values are text, which is how readSteps stores them too.
 */
const steps = (...methods: [contactMethodId: number, maxAttempts: number][]) =>
  methods.map(([contactMethodId, attempts], i) => ({
    contactMethodId,
    order: String(i + 1),
    maxAttempts: String(attempts),
    intervalDays: "0",
  }));

async function addEvents(db: Db) {
  // The name has to exist in the list of client 11. Looking it up keeps the events independent of
  // the ids that those lists were given.
  const idOf = async (
    table: typeof riskType | typeof customerSegment | typeof resolutionOption,
    name: string,
  ) =>
    single(
      await db
        .select({ id: table.id })
        .from(table)
        .where(and(eq(table.clientId, 11), eq(table.name, name))),
    ).id;
  const callMe = await idOf(resolutionOption, "Please call me");
  const payment = await idOf(riskType, "Overdue payment");
  // The four events differ so that lists and the editor have cases to show: 50 is switched off, 51
  // uses a mail template in place of an e-mail text, and only 52 and 53 have an escalation method
  // and resolutions.
  await db.insert(notificationEvent).values([
    {
      ...headOffice,
      id: 50,
      name: "Winter storm warning",
      riskTypeId: await idOf(riskType, "Severe weather"),
      segmentIds: [await idOf(customerSegment, "Traditionalist")],
      ruleIds: [demoRules.inactive],
      smsText: "A storm is expected tonight. Keep your phone charged.",
      active: false,
    },
    {
      ...headOffice,
      id: 51,
      name: "A plan that fits your load",
      riskTypeId: await idOf(riskType, "Power outage"),
      segmentIds: [await idOf(customerSegment, "Change Agents")],
      ruleIds: [demoRules.unevenLoad],
      mailTemplateId: plansTemplate,
      smsText: `A fixed plan could lower your bill. Compare at ${links.plans}`,
    },
    {
      ...headOffice,
      id: 52,
      name: "Help with a high bill",
      riskTypeId: payment,
      escalationMethodId: textTwice,
      segmentIds: [await idOf(customerSegment, "Convenience Seeker")],
      ruleIds: [demoRules.paidLess],
      excludeRuleIds: [demoRules.doNotContact],
      resolutionIds: [callMe, await idOf(resolutionOption, "I need help")],
      smsText: `Your bill is higher than usual. You can spread it: ${links.pay}`,
      emailText: `Your latest bill is higher than usual.\n\nYou can spread it over three months: ${links.pay}`,
      voiceText:
        "This is Norvale. Your latest bill is higher than usual. You can spread it over three months.",
    },
    {
      ...headOffice,
      id: demoEventId,
      name: "Loyalty offer",
      riskTypeId: payment,
      escalationMethodId: mailThenCall,
      segmentIds: [await idOf(customerSegment, "Deal Chaser")],
      ruleIds: [demoRules.aboutToLeave],
      resolutionIds: [callMe, await idOf(resolutionOption, "Tell me more")],
      smsText: `Thank you for staying with Norvale. Your offer: ${links.offer}`,
      emailText: `Thank you for staying with Norvale.\n\nWe have kept an offer for you: ${links.offer}`,
      voiceText: "This is Norvale. We have kept an offer for you. Press 1 to hear more.",
    },
  ]);
}

async function addOptions(db: Db) {
  // The event is set from the start. Options without one count as drafts of their author, and
  // addEvent would attach them to the next event which that author saves.
  const ofEvent = { projectId: 21, eventId: demoEventId, authorId: 105 };
  // The type leaves out what `ofEvent` supplies, so an option cannot set its own event here.
  // Parents are named by the fixed ids: 52 follows 51, and both 55 and 56 follow 54.
  const options: Omit<typeof eventOption.$inferInsert, keyof typeof ofEvent>[] = [
    { id: 51, channel: "voice", name: "Hear the offer" },
    { id: 52, channel: "voice", name: "Accept it", parentId: 51 },
    { id: 53, channel: "voice", name: "Speak to somebody" },
    { id: 54, channel: "sms", name: "Offer", prefix: "Reply 1 to accept, 2 for a call." },
    { id: 55, channel: "sms", name: "Accept", prefix: "It starts with your next bill.", parentId: 54 },
    { id: 56, channel: "sms", name: "Call me", prefix: "We will call you today.", parentId: 54 },
  ];
  await db.insert(eventOption).values(options.map((option) => ({ ...ofEvent, ...option })));
}

/** Each link was sent every few weeks, and its clicks ebb away after each send. */
async function addClicks(db: Db) {
  // The seed is fixed, so repeated runs draw the same numbers and the charts keep their shape.
  const random = seededRandom(22);
  const sent = Object.values(links).map((url, i) => ({
    key: `demo${i + 1}`,
    projectId: 21,
    url,
    lastSentAt: daysAgo(i + 1),
  }));
  await db.insert(trackedLink).values(sent);
  const sources = [
    ["Android", "Direct", 9],
    ["iOS", "Direct", 7],
    ["Windows", "mail.example", 4],
    ["macOS", "www.norvale.example", 2],
  ] as const;
  // Three links, 200 days and four sources make 2400 candidate rows, before those without a click
  // are dropped.
  const clicks = sent.flatMap(({ key }, i) =>
    Array.from({ length: 200 }, (_, ago) =>
      sources.map(([platform, referrer, most]) => {
        // Runs from 0 to 13 as time moves towards today, then starts again. For the first link it
        // is 0 at 4 and 18 days ago, and 13 at 5 days ago. Adding 214 keeps the dividend positive
        // for the oldest day, 199, since a negative one would give a negative remainder.
        const sinceSend = (214 + i - ago) % 14;
        // The factor is 3 for the first link and 1 for the third. An Android draw of 9 on the
        // first link gives 27 clicks at the peak and 27 / 14, rounded to 2, at the end of the
        // cycle.
        const count = Math.round((random.int(1, most) * (3 - i)) / (1 + sinceSend));
        return { key, day: day(ago), platform, referrer, count };
      }),
    ).flat(),
  );
  // Rows without clicks are not stored, as the timelines of the charts fill missing periods with 0
  // themselves.
  await db.insert(linkClicks).values(clicks.filter(({ count }) => count > 0));
}

/** Of the reporters, so that "Push Notifications" has phones to count. */
const phones = [101, 102, 121, 122, 123, 124, 125].map((accountId, i) => ({
  accountId,
  token: `demo phone ${accountId}`,
  platform: i % 3 === 0 ? "ios" : "android",
  firstSeenOn: day(60),
}));

/**
 * Meant to run once for a database: ids and link keys are fixed, and no insert says what to do
 * about a row that is already there.
 */
export async function addDemoNotices(db: Db) {
  await db.insert(pushDevice).values(phones);
  // The pairs name contact methods by id, and each id has to be one that contactMethodOf knows. An
  // empty list of steps is a valid method too, as 50 shows.
  await db.insert(escalationMethod).values([
    { clientId: 11, id: 50, name: "OPTIONAL", steps: [] },
    {
      clientId: 11,
      id: mailThenCall,
      name: "E-mail, then text, then call",
      steps: steps([1, 1], [2, 2], [3, 3]),
    },
    { clientId: 11, id: textTwice, name: "Text twice", steps: steps([2, 2]) },
    { clientId: 11, id: 53, name: "Call tree", steps: steps([3, 5], [2, 1]), active: false },
  ]);
  const plans = layOut(
    "Is your plan still the right one?",
    "A fixed plan could lower your bill.",
    `Compare the plans: ${links.plans}`,
  );
  // One laid-out text is stored under both keys, 1 and 26, so either of them finds the template.
  await db
    .insert(mailTemplate)
    .values({ id: plansTemplate, clientId: 11, name: "Compare plans", texts: { 1: plans, 26: plans } });
  await addEvents(db);
  await addOptions(db);
  await addClicks(db);
  // All are over: one that still ran would refuse the first alert of a manager who tries the demo.
  await db.insert(holidayNotice).values([
    {
      projectId: 21,
      startDate: day(16),
      endDate: day(2),
      message: "We answer on working days from 8:00 to 17:00. If somebody is in danger now, call 112.",
    },
    {
      projectId: 21,
      startDate: day(75),
      endDate: day(72),
      message: "The office is closed for the move. We answer from Monday.",
    },
    {
      projectId: 21,
      startDate: day(130),
      endDate: day(120),
      message: "Answers may take a week during the audit.",
      active: false,
    },
  ]);
}
