/*
 * Puts one service process under load and compares it with a route that does nothing, then watches
 * the inbox during a large upload. fill prepares data and sessions, tasksOf turns running numbers
 * into requests, and post sends them over one shared agent. Preparing a request is kept apart from
 * sending it, so that encoding can stay out of a measured time. The database must be filled and
 * closed before the service starts on it.
 */
import { fork } from "node:child_process";
import { randomBytes, randomUUID } from "node:crypto";
import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { Agent, request } from "node:http";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { eq, like } from "drizzle-orm";
import { type ServiceRoot, serviceRoots, servicesPath } from "../contract/roots";
import { startService } from "../scripts/running-service";
import { loadReferenceData } from "../service/app";
import { readConfig } from "../service/core/config";
import { openDatabase, single } from "../service/core/database";
import { hashSecret } from "../service/core/secrets";
import { sessionCookie } from "../service/requests/caller";
import { concern } from "../service/tables/concerns";
import { account } from "../service/tables/people";
import { loginSession } from "../service/tables/sign-in";
import { addOrganisation, people } from "./inbox-data";
import { benchSearches } from "./searches";
import { median, newServerDatabase, print } from "./tools";

/**
 * The number of requests under way at once, and also of the reporters who take turns.
 */
const users = 50;
/**
 * The length of one measurement. The comparison makes six of them, so the default of 5 takes about
 * half a minute.
 */
const seconds = Number(process.env.BENCH_SECONDS ?? 5);
const agent = new Agent({ keepAlive: true });

/**
 * Resolves only if the answer begins with response code 100, so that field has to stay first in
 * the JSON. Any other answer, like a failed connection, rejects and ends the measurement. The
 * fresh key marks each request as a new one, even when its body equals an earlier one.
 */
function post(url: string, login: string, body: string | Buffer): Promise<void> {
  const headers = {
    cookie: `${sessionCookie}=${login}`,
    "content-type": "application/json",
    "idempotency-key": randomUUID(),
  };
  return new Promise((resolve, reject) => {
    const sent = request(url, { method: "POST", agent, headers }, (answer) => {
      let text = "";
      answer.on("data", (chunk) => (text += chunk));
      answer.on("end", () =>
        text.startsWith('{"responseCode":100') ? resolve() : reject(new Error(`${url}: ${text}`)),
      );
    });
    sent.on("error", reject).end(body);
  });
}

/** 30,000 concerns, and a session for everybody whose secret is the login name. */
async function fill(dataDir: string, url?: string) {
  const { db, close } = await openDatabase({ url, dataDir });
  await loadReferenceData(db, readConfig({}));
  await addOrganisation(db, 30_000);
  const everybody = await db.select().from(account).where(like(account.loginName, "bench.%"));
  // One hour from now. A run that lasts longer would go on with expired sessions.
  const expiresAt = new Date(Date.now() + 3600_000);
  // The stored hash is that of the login name, so post can send the name itself as the cookie and
  // nobody has to sign in first.
  await db
    .insert(loginSession)
    .values(
      everybody.map(({ id, loginName }) => ({ accountId: id, cookieHash: hashSecret(loginName), expiresAt })),
    );
  // Project 900 is the one that all three managers look after, so whichever of them is next can
  // open any of these concerns.
  const concerns = await db.select().from(concern).where(eq(concern.projectId, 900));
  await close();
  return { ids: new Map(everybody.map(({ id, loginName }) => [loginName, id])), concerns };
}

function tasksOf(url: string, { ids, concerns }: Awaited<ReturnType<typeof fill>>) {
  const managers = Object.values(people);
  const manager = (n: number) => managers[n % managers.length] ?? "";
  // Goes round the first 50 reporters: n = 73 gives bench.20023.
  const reporter = (n: number) => `bench.${20_000 + (n % users)}`;
  const prepare = (
    login: string,
    name: string,
    asked: object,
    root: ServiceRoot = "restVoxtrelWorkListWsUrl",
  ) => {
    // Encoded when the task is prepared, not when it is sent. For a large picture this keeps the
    // work of building the body out of the waits.
    const body = Buffer.from(
      JSON.stringify({ userId: ids.get(login), clientId: -1, projectId: -1, languageId: 1, ...asked }),
    );
    return () => post(`${url}${servicesPath}${serviceRoots[root]}${name}`, login, body);
  };
  const page = { fromPageNumber: 1, toPageNumber: 10 };
  // The report borrows category and place from an existing concern, so both ids are known to the
  // database.
  const { categoryId, locationId } = single(concerns);
  const report = {
    poiId: "",
    appCommentId: "",
    commentText: "The%20door%20is%20locked.",
    imageFileName: "a.jpg",
    anonymusFlag: "A",
  };
  const place = { categoryId, incidentLocationId: locationId, latitude: "0", longitude: "0" };
  return {
    // In the mix, lists fall on numbers ending in 0, 2, 5 and 7, so both statuses are asked for
    // equally often.
    list: (n: number) =>
      prepare(manager(n), "loadTeacherWorkList", { status: n % 2 ? "New" : "Pending", ...page }),
    open: (n: number) =>
      prepare(manager(n), "loadVoxtrelDetailsByVoxtrelId", { voxtrelId: concerns[n % concerns.length]?.id }),
    // The mix searches at n = 4, 14, 24 and so on. These leave 0, 2, 0 when divided by 4, so the
    // two terms alternate; with n % 2 it would be the same term each time.
    search: (n: number) =>
      prepare(manager(n), "getWorklistSearch", {
        simpleSearchTerm: n % 4 < 2 ? "gearbox" : "zeppelin",
        ...page,
      }),
    submit: (n: number, imageData = "") =>
      prepare(reporter(n), "savePoiComment", { ...report, ...place, imageData }, "restVoxtrelWsUrl"),
  };
}
type Tasks = ReturnType<typeof tasksOf>;

/**
 * Ten entries, so each stands for a tenth of the requests. The table's title repeats these shares,
 * and the choice of search terms and statuses depends on the positions.
 */
const mix = ["list", "open", "list", "open", "search", "list", "open", "list", "open", "submit"] as const;

/**
 * Each of the 50 workers asks again as soon as it has its answer. They share the counter without
 * giving a number twice, because nothing else runs between reading and raising it. Requests still
 * open when the time is up are finished and counted, so the division uses the real duration: 5,000
 * answers in 5.1 seconds make 980.
 */
async function answersPerSecond(ask: (n: number) => Promise<void>) {
  let count = 0;
  const start = performance.now();
  const work = async () => {
    while (performance.now() - start < seconds * 1000) await ask(count++);
  };
  await Promise.all(Array.from({ length: users }, work));
  return (count * 1000) / (performance.now() - start);
}

async function compareWithBareRoute(tasks: Tasks, where: string) {
  // Runs in a process of its own, so that its work does not compete with the asking side for one
  // thread. Its first message is the address.
  const bare = fork(join(import.meta.dirname, "bare-server.ts"));
  const [bareUrl] = await once(bare, "message");
  const [ours, bares]: [number[], number[]] = [[], []];
  // In turns, so that whatever else the machine does slows both.
  for (let round = 0; round < 3; round++) {
    ours.push(await answersPerSecond((n) => tasks[mix[n % mix.length] ?? "list"](n)()));
    bares.push(await answersPerSecond(() => post(bareUrl, "", "{}")));
  }
  bare.kill();
  const [mixed, idle] = [median(ours), median(bares)];
  print(
    `${users} people among 30,000 concerns on ${where}: 40% list, 40% open, 10% search, 10% submit`,
    ["answers a second", "bare route", "share (aim on a server: 1/12)"],
    [[Math.round(mixed), Math.round(idle), `1/${(idle / mixed).toFixed(1)}`]],
  );
}

/** The waits of somebody who asks for the inbox again and again until `work` is done. */
async function waitsDuring(tasks: Tasks, work: Promise<unknown>) {
  const waits: number[] = [];
  let isDone = false;
  // The flag is set on failure too, otherwise the loop would not end. Awaiting `done` afterwards
  // passes the error on to the caller.
  const done = work.finally(() => (isDone = true));
  while (!isDone) {
    const start = performance.now();
    await tasks.list(0)();
    waits.push(performance.now() - start);
  }
  await done;
  return waits;
}

async function measureLargePicture(tasks: Tasks) {
  // The remainder turns 255 into 0, so the random data has no byte 0xff, which would begin a
  // marker in a JPEG. In base64 the picture grows to about 39 million characters.
  const scan = randomBytes(28 * 1024 * 1024).map((byte) => byte % 255);
  const picture = Buffer.concat([Buffer.from("ffd8ffda0002", "hex"), scan]).toString("base64");
  const [idle, busy]: [number[][], number[][]] = [[], []];
  for (let round = 0; round < 5; round++) {
    const send = tasks.submit(round, picture);
    // Idle and busy waits are taken in turns, so that a slow spell of the machine affects both.
    idle.push(await waitsDuring(tasks, new Promise((done) => setTimeout(done, 700))));
    busy.push(await waitsDuring(tasks, send()));
  }
  // The usual wait is the median of all waits. The longest is the median of each round's longest,
  // so one bad round does not decide it: 20, 22, 25, 30 and 400 ms give 25.
  const row = (name: string, rounds: number[][]) => [
    name,
    ...[rounds.flat(), rounds.map((waits) => Math.max(...waits))].map(
      (waits) => `${median(waits).toFixed(1)} ms`,
    ),
  ];
  print(
    "The inbox while somebody sends a 28 MB picture (aim: at most five times the idle wait)",
    ["", "usual wait", "longest wait"],
    [row("idle", idle), row("during the upload", busy)],
  );
}

/**
 * One process under load, on the server of BENCH_DATABASE_URL or else on the embedded database, and the searches, with
 * BENCH_CONCERNS=1000000 also among as many concerns.
 */
export async function benchLoad() {
  await benchSearches([30_000, ...(process.env.BENCH_CONCERNS ? [Number(process.env.BENCH_CONCERNS)] : [])]);
  const dataDir = mkdtempSync(join(tmpdir(), "bench-load-"));
  const databaseUrl = await newServerDatabase("load_bench");
  const filled = await fill(dataDir, databaseUrl);
  // The limits are set this high because a single refused report would make post reject and end
  // the run.
  const service = await startService(dataDir, {
    DEMO: "no",
    DATABASE_URL: databaseUrl,
    REPORTS_PER_HOUR: "1000000",
    REPORTS_PER_DAY: "1000000",
  });
  try {
    const tasks = tasksOf(service.url, filled);
    await compareWithBareRoute(tasks, databaseUrl ? "a PostgreSQL server" : "the embedded database");
    await measureLargePicture(tasks);
  } finally {
    // Closes the kept connections before the service is asked to stop.
    agent.destroy();
    await service.stop();
    rmSync(dataDir, { recursive: true, force: true });
  }
}
