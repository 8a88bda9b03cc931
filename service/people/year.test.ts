/*
 * Plays random but repeatable years of two people who share a mailbox, against a running test
 * service. The script keeps what is really true of each person in `Somebody`, and the steps change
 * that truth, the service, or both. `signIn` compares the two: nobody loses their own reports,
 * reads those of others, or holds rights that were not given. Each step adds lines to `story`,
 * which is printed when a rule breaks. The service is shared by all seeds, so addresses carry the
 * seed and reports a running number.
 */
import { and, eq } from "drizzle-orm";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import type { SentPerson } from "../../contract/people";
import { endpointPath } from "../../contract/roots";
import { seededRandom, times } from "../core/seeded-random";
import { inviteCode, project } from "../tables/clients";
import { account, accountProject, person } from "../tables/people";
import { openBrowser } from "../testing/browser";
import { addConcern } from "../testing/concerns";
import { chooseByLink, invitationTo, mailsTo, proveMailbox } from "../testing/credentials";
import { administration, configuration, peopleTools } from "../testing/people";
import { type Person, startTestService, type TestService } from "../testing/service";

/**
 * Each plays a year of two people, and a failing one tells its story. Whoever mends a fault adds the seed that shows it.
 * MORE_SEEDS=500 plays further ones. Another list of people, jobs or steps gives all seeds other stories.
 */
const seeds = [
  6, 8, 10, 12, 17, 18, 25, 26, 27, 28, 30, 31, 38, 41, 47, 48, 53, 60, 61, 63, 64, 70, 71, 74, 86, 91, 95,
  104, 106, 110, 115, 130, 152, 161, 169, 170, 181, 195, 199, 215, 217, 223, 226, 229, 234, 235, 240, 242,
  244, 247, 254, 264, 268, 269, 273, 279, 283, 286, 293, 295,
];
/**
 * Starting from 1000 keeps them clear of the fixed seeds, which end at 295. Without the variable
 * there are none.
 */
const moreSeeds = times(Number(process.env.MORE_SEEDS ?? 0), (i) => 1000 + i);

/** Two and two share a mailbox: a mother and her son, two brothers, two colleagues. The second last name is the married one. */
const pairs = [
  ["molls", "Alexandra/Moll/Frost", "Alex/Moll/Winter"],
  ["khans", "Muhammad Ali/Khan/Aziz", "Muhammad Hassan/Khan/Rahman"],
  ["office", "Anna/Weber/Frost", "Anna/Lang/Winter"],
] as const;

/**
 * `is` serves twice: `signIn` compares it with the user type and company that the service shows,
 * and `importRow` splits it into cells. Its wording must therefore match the names in the test
 * data.
 */
const jobs = [
  { grade: 1, userTypeCode: "ST", projectId: 21, is: "Employee in Norvale Head Office" },
  { grade: 2, userTypeCode: "TH", projectId: 21, is: "Team Lead in Norvale Head Office" },
  { grade: 1, userTypeCode: "ST", projectId: 22, is: "Employee in Norvale Harbour Plant" },
  { grade: 2, userTypeCode: "TH", projectId: 22, is: "Team Lead in Norvale Harbour Plant" },
] as const;
type Job = (typeof jobs)[number];

/** What is true of somebody, whatever the service believes. */
interface Somebody {
  firstName: string;
  lastName: string;
  email: string;
  /**
   * Missing for whoever has left, and most steps then do nothing.
   */
  job?: Job;
  marriedName: string;
  /**
   * The state before the latest change, for imports from an outdated list and for invitations to a
   * former address.
   */
  lastWeek: Listed;
  login?: { loginName: string; password: string };
  /** What administrators and invite codes have made of them: any of these is right. */
  given: string[];
  /**
   * Grows for good, also across accounts, so an old report of one's own is not taken for somebody
   * else's.
   */
  reports: string[];
  /** Those of them that must be found. */
  kept: string[];
}
type Listed = Pick<Somebody, "firstName" | "lastName" | "email" | "job">;
const nameOf = (who: Pick<Listed, "firstName" | "lastName">) => `${who.firstName} ${who.lastName}`;
const entryOf = (who: Listed) => `${nameOf(who)}, ${who.email}, ${who.job?.is}`;

// Neither slow hashes nor a process for each workbook are what is tested here.
vi.mock("@node-rs/argon2", () => ({
  // Keeps the password readable in the hash, so `verify` needs only a comparison.
  hash: async (password: string) => `plain ${password}`,
  verify: async (hash: string, password: string) => hash === `plain ${password}`,
}));
vi.mock("../files/spreadsheets", async (original) => ({
  ...(await original<object>()),
  // `importRow` sends its cells as JSON in place of a workbook, and they come back as a single
  // row. Columns that it does not fill become empty text.
  readSpreadsheet: async (row: string, columns: { key: string }[]) => [
    { rowNumber: 2, cells: Object.fromEntries(columns.map(({ key }) => [key, JSON.parse(row)[key] ?? ""])) },
  ],
}));

let service: TestService;
let admin: Person;
/**
 * Takes a function, since `service` is still unset when this line runs and gets its value in
 * `beforeAll`.
 */
const { add } = peopleTools(() => service);
beforeAll(async () => {
  service = await startTestService();
  admin = await service.as("admin");
});
afterAll(() => service.close());

/**
 * Set anew at the start of every seed, so a failure tells only its own year.
 */
let story: string[] = [];
const tell = (line: string) => story.push(line);
const tellAnswer = ({ responseMessage }: { responseMessage?: string }) => tell(`  "${responseMessage}"`);
let count = 0;
/**
 * Counts twice when no name is given: from 0 the first login is "user1" with "Own-secret-2". With
 * a given name only the password takes a number.
 */
const newLogin = (loginName = `user${++count}`) => ({ loginName, password: `Own-secret-${++count}` });

/** Signs in, checks the three rules, and reports something. */
async function signIn(who: Somebody, login = who.login) {
  // Somebody who has not chosen a password yet has nothing to check.
  if (!login) return;
  const browser = openBrowser(service.app);
  const { user, responseMessage } = await browser("authenticate", login);
  tell(`${nameOf(who)} signs in${user ? ` as ${user.userName}` : `: "${responseMessage}"`}`);
  // Being refused is a fault only while there are reports that must be found. Whoever has left has
  // an empty `kept` and may be turned away.
  if (!user && who.kept.length > 0) throw new Error(`Everybody keeps the own reports: ${who.kept}`);
  if (!user) return;
  // Stored only after it has worked, so a refused attempt does not overwrite a login that still
  // does.
  who.login = login;
  const inboxPath = endpointPath("restVoxtrelWorkListWsUrl", "loadStudentVoxtrelWorklist");
  const { studentVoxtrelWorklist: inbox = [] } = await browser(inboxPath, { ...user, searchText: "" });
  const shown: string[] = inbox.map((row: Record<string, string>) => row.lastCommentOnStudentInbox);
  // Notices stand there, too.
  const others = shown.filter((text) => text.startsWith("Report ") && !who.reports.includes(text));
  if (others.length > 0) throw new Error(`Nobody reads what others have reported: ${others}`);
  // Looks at `kept` and not at `reports`, because those from before somebody left may stay behind
  // in the old account.
  const lost = who.kept.filter((text) => !shown.includes(text));
  if (lost.length > 0) throw new Error(`Everybody keeps the own reports: ${lost}`);

  const ofAccount = and(eq(accountProject.projectId, project.id), eq(accountProject.accountId, user.userId));
  const companies = await service.db.select().from(project).innerJoin(accountProject, ofAccount);
  // An account open to two companies reads "Employee in A and B". No entry in `given` names two,
  // so such a mixture fails below.
  const is = `${user.userTypeName} in ${companies.map((open) => open.project.name).join(" and ")}`;
  // Anybody may become a stakeholder.
  if (!user.stackHolderuser && !who.given.includes(is))
    throw new Error(`Nobody has rights that nobody gave: ${is}. Given: ${who.given.join(" or ") || "none"}`);
  // The number makes the text unique, so that two reports of one person, or of two people with
  // equal names in different seeds, cannot be confused.
  const text = `Report ${++count} of ${nameOf(who)}`;
  await addConcern(service.db, { reporterId: user.userId, text });
  who.reports.push(text);
  who.kept.push(text);
}

/**
 * Chooses a password by the newest link in a mailbox. Whoever is refused there signs in, and so does who reads that a new
 * password would leave the own reports behind.
 */
async function openLink(who: Somebody, email: string) {
  const opened = await openBrowser(service.app)("openInvitation", {
    invitation: await invitationTo(service, email),
  });
  // Only somebody with a login can turn back here. Without one, the link is the only way in, and a
  // new password is chosen in spite of the hint.
  if (opened.mayStartAnew && who.login) return signIn(who);
  const login = newLogin(email);
  // A refusal becomes a value here instead of ending the year, so that the story can quote it.
  const refusal = await chooseByLink(service, email, login.password).catch((error: Error) => error);
  if (refusal) tell(`  "${refusal.message}"`);
  // After a refusal the old login is tried, and if there is none, `signIn` does nothing.
  await signIn(who, refusal ? who.login : login);
}

/** Last week's list does not have the news yet. */
function change(who: Somebody, news: Partial<Somebody>) {
  const { firstName, lastName, email, job } = who;
  // The old values are copied before `news` is laid over them. An undefined value in `news` is
  // copied too, which is how `leaves` takes the job away.
  Object.assign(who, { lastWeek: { firstName, lastName, email, job } }, news);
}

/** An administrator changes somebody's active entry, if there is one. */
async function edit(who: Listed, changes: Partial<SentPerson>) {
  // The name counts as well as the address, since both people of a pair may have an entry with the
  // same mailbox.
  const isTheirs = and(eq(account.emailId, who.email), eq(account.userName, nameOf(who)), account.active);
  const found = service.db.select({ id: person.id }).from(person);
  const [entry] = await found.innerJoin(account, eq(person.accountId, account.id)).where(isTheirs);
  // False tells `leaves` and `marries` that the service knew no active entry, which is no fault.
  if (!entry) return false;
  const asked = { userId: 0, clientId: -1, projectId: -1, languageId: 1, poiID: entry.id };
  const record = (await admin.call(configuration, "getPoiDetailsByPoiId", asked)).poi?.[0];
  // Invite codes give no department, and the form asks for one.
  const classId = record?.classId || 1;
  const loaded = { ...record, classId, loginTypeId: "", reportToStr: record?.reportToId };
  // Differs from `loaded` by `changes` alone. Both are sent, so the service can see what the
  // administrator altered.
  const poi = { ...loaded, ...changes } as SentPerson;
  // An edit by the administrator has to succeed. Any other answer throws, and so ends the year
  // with its story.
  expect(
    await admin.call(configuration, "savePoi", {
      ...asked,
      poi,
      loaded: { poi: loaded as unknown as SentPerson },
    }),
  ).toMatchObject({
    responseCode: 100,
  });
  return true;
}

async function importRow(who: Somebody, row: Listed) {
  const { firstName, lastName, email, job } = row;
  if (!job) return;
  // Compares the objects and not their contents: right at the start both lists say the same, and
  // the story still names the right one.
  tell(`An administrator imports ${row === who ? "the" : "last week's"} list with ${entryOf(row)}`);
  // "Team Lead in Norvale Head Office" gives "Team Lead" and "Norvale Head Office".
  const [gradeName, schoolName] = job.is.split(" in ");
  const cells = { firstName, lastName, email, gradeName, schoolName, className: "Logistics" };
  const { faults, ...answer } = await admin.call(administration, "importBulkUser", {
    userId: 0,
    clientId: -1,
    projectId: -1,
    languageId: 1,
    dtsId: 0,
    fileName: "people.xlsx",
    importFileData: JSON.stringify(cells),
    emailList: "admin@norvale.example",
    uploadType: "BulkUpload",
    clientName: "",
    projectName: null,
  });
  // Replaces what was given before, as the import sets the job. A row with faults leaves the
  // earlier rights as they were.
  if (faults?.length === 0) who.given = [job.is];
  tellAnswer({ responseMessage: faults?.[0] ?? answer.responseMessage });
}

// The steps. One that an honest person would not do now does nothing.

async function isHired(who: Somebody, job: Job) {
  // Changes only the truth. The service learns of the job when a later step adds, imports or
  // registers the person.
  if (who.job === job) return;
  change(who, { job });
  tell(`${nameOf(who)} becomes ${job.is}`);
}

async function leaves(who: Somebody) {
  if (!who.job) return;
  // Must come before `change`, because `edit` finds the entry by the present name and address.
  const isEntered = await edit(who, { active: "N" });
  // Whoever comes back by an invite code gets a new account.
  change(who, { job: undefined, kept: [] });
  tell(`${nameOf(who)} leaves${isEntered ? ", and an administrator sets the entry to inactive" : ""}`);
}

async function marries(who: Somebody) {
  if (who.lastName === who.marriedName) return;
  // "Muhammad Ali" with the married name "Aziz" becomes "muhammad.ali.aziz", and the part after
  // the @ stays. From then on this person no longer shares the mailbox.
  const mailbox = `${who.firstName}.${who.marriedName}`.replace(" ", ".").toLowerCase();
  const news = { lastName: who.marriedName, email: who.email.replace(/^[^@]+/, mailbox) };
  // Without an active entry the wedding is put off, so the truth and the service change together.
  if (!(await edit(who, news))) return;
  tell(`${nameOf(who)} marries, and an administrator changes the entry to ${news.lastName}, ${news.email}`);
  change(who, news);
}

async function isAdded(who: Somebody) {
  const { firstName, lastName, email, job } = who;
  if (!job) return;
  tell(`An administrator adds ${entryOf(who)}`);
  const answer = await add(admin, email, { firstName, lastName, grade: job.grade }, job.projectId);
  tellAnswer(answer);
  if (answer.responseCode === 100) who.given = [job.is];
}

const isImported = (who: Somebody) => importRow(who, who);
const isImportedFromLastWeek = (who: Somebody) => importRow(who, who.lastWeek);

async function registersByCode(who: Somebody) {
  const { firstName, lastName, email, job } = who;
  if (!job) return;
  tell(`${nameOf(who)} registers at ${email} by the invite code for ${job.is}`);
  const codes = await service.db.select().from(inviteCode).where(eq(inviteCode.projectId, job.projectId));
  // Each company has codes for several user types, and the one that fits the job is taken.
  const code = codes.find(({ userTypeCode }) => userTypeCode === job.userTypeCode)?.code;
  const browser = openBrowser(service.app);
  // Uses the same browser as the registration that follows, since the proof has to count for that
  // session.
  await proveMailbox(service, browser, email);
  const login = newLogin();
  const answer = await browser("changePasswordExcludeQuestion", {
    inviteCode: code,
    email,
    firstName,
    lastName,
    gender: "F",
    loginName: login.loginName,
    newPassword: login.password,
    confirmPassword: login.password,
  });
  tellAnswer(answer);
  if (answer.responseCode !== 100) return signIn(who);
  // Added to the list and not put in its place: the account may keep its earlier rights or get
  // those of the code. It must stand there before `signIn` compares.
  who.given.push(job.is);
  await signIn(who, login);
}

async function fillsInPublicForm(who: Somebody) {
  const { firstName, lastName, email } = who;
  tell(`${nameOf(who)} fills in the public form, and opens the link that is mailed to ${email}`);
  const form = { vclientCode: "Norvale Stakeholder", poi: { firstName, middleName: "", lastName, email } };
  await service.stranger.call(configuration, "savePoiStakeHolder", form);
  // Whether or not the form was accepted, the newest link in the mailbox is opened, and it may
  // have been meant for the other person.
  await openLink(who, email);
}

async function opensInvitation(who: Somebody) {
  // The present address is tried first, then the one from before the latest change, where an
  // invitation may still lie.
  for (const named of [who, who.lastWeek]) {
    const newest = (await mailsTo(service, named.email)).find((mail) => mail.includes("?invitation="));
    // The mailbox may be shared, so only a link that greets this person by name is opened. An
    // honest person leaves the other's alone.
    if (!newest?.includes(`Hello ${nameOf(named)},`)) continue;
    tell(`${nameOf(who)} opens the invitation that was mailed to ${named.email}`);
    return openLink(who, named.email);
  }
}

const signsIn = (who: Somebody) => signIn(who);
/**
 * All are called with a person and a job, and those that need no job ignore it.
 */
const steps = [
  ...[isHired, leaves, marries, isAdded, isImported, isImportedFromLastWeek],
  ...[registersByCode, fillsInPublicForm, opensInvitation, signsIn],
];

test.each([...seeds, ...moreSeeds])("the year of seed %i", async (seed) => {
  const random = seededRandom(seed);
  const [mailbox, ...names] = random.pick(pairs);
  const people = names.map((name): Somebody => {
    const [firstName = "", lastName = "", marriedName = ""] = name.split("/");
    const listed = { firstName, lastName, email: `${mailbox}@y${seed}.example`, job: random.pick(jobs) };
    return { ...listed, marriedName, lastWeek: listed, given: [], reports: [], kept: [] };
  });
  story = people.map((who) => `There is ${entryOf(who)}`);
  try {
    // Each step is awaited before the next is drawn, so a seed gives the same order every time.
    for (const _ of times(12, String)) await random.pick(steps)(random.pick(people), random.pick(jobs));
    // A random year may end without a sign-in, so at the end both people open what was mailed to
    // them and sign in, which checks the rules once more.
    for (const who of people) for (const step of [opensInvitation, signsIn]) await step(who);
  } catch (error) {
    // The broken rule comes last, below the steps that led to it.
    expect.fail([...story, (error as Error).message].join("\n"));
  }
});
