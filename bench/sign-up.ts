/*
 * Measures founding an organisation by registration, beside the founder's sign-in and at two
 * numbers of existing organisations. `openService` fills a service and returns a `round` that
 * registers one more founder; the benchmark alternates between the services and prints each time
 * with its ratio to the row above.
 */
import { foundOrganisation } from "../service/sign-up/founding";
import { openBrowser } from "../service/testing/browser";
import { proveMailbox, registrationPath } from "../service/testing/credentials";
import { median, openApp, print } from "./tools";

const names = { firstName: "Nora", middleName: "", lastName: "Lind" };
const password = "Founder-2026";

/**
 * An answer with another code throws, as a quick refusal would otherwise count as a fast success.
 */
async function timed(code: number, call: () => Promise<{ responseCode: number }>) {
  const start = performance.now();
  const answer = await call();
  if (answer.responseCode !== code) throw new Error(JSON.stringify(answer));
  return performance.now() - start;
}

/** `round` gives the milliseconds of founding one more organisation, and of its founder's sign-in. */
async function openService(organisations: number) {
  const { app, db, stop } = await openApp(`sign_up_bench_${organisations}`, {
    UNLIMITED_ADDRESSES: "127.0.0.1",
  });
  // The earlier organisations are founded without requests, each in its own transaction, with
  // numbered names and addresses.
  for (let i = 0; i < organisations; i++) {
    const founder = { ...names, emailId: `earlier${i}@mail.example`, mobile: null, languageId: 1 };
    await db.transaction((tx) =>
      foundOrganisation(tx, { name: `Earlier ${i}`, regType: "E", timeZone: "UTC" }, founder),
    );
  }
  async function round(i: number) {
    const [browser, emailId] = [openBrowser(app), `founder${i}@mail.example`];
    // Registration needs a proven address. This step stays outside both times.
    await proveMailbox({ db }, browser, emailId);
    const fixed = { mobileNumber: 8888888888, country: "USA", registerType: "E" };
    const body = { ...names, ...fixed, emailId, companyName: `Company ${i}`, password };
    // Evaluated in order: the sign-in uses the account that the registration just before it has
    // made.
    return {
      founding: await timed(201, () => browser(`${registrationPath}register`, body)),
      signIn: await timed(100, () => browser("authenticate", { loginName: emailId, password })),
    };
  }
  return { round, stop };
}

/** Founding may take 5 times a sign-in, and among 5,000 organisations 1.5 times what it takes among 2. */
export async function benchSignUp() {
  const [few, many] = [await openService(2), await openService(5000)];
  const rounds: { signIn: number; few: number; many: number }[] = [];
  // Both services take turns, so a slow spell of the machine touches both. The number makes the
  // address and company name new in each round.
  for (let i = 0; i < 25; i++) {
    const { founding, signIn } = await few.round(i);
    rounds.push({ signIn, few: founding, many: (await many.round(i)).founding });
  }
  await few.stop();
  await many.stop();
  // The first five rounds only warm up; the median is that of the other twenty.
  const usual = (task: keyof (typeof rounds)[number]) => median(rounds.slice(5).map((round) => round[task]));
  // With a sign-in of 50 ms and a founding of 200 ms, the second row ends in "4.00". The first row
  // is its own base and shows "1.00".
  const row = (name: string, time: number, base: number) => [name, time.toFixed(1), (time / base).toFixed(2)];
  print(
    "Founding an organisation",
    ["task", "ms", "times the row above"],
    [
      row("a sign-in", usual("signIn"), usual("signIn")),
      row("founding among 2", usual("few"), usual("signIn")),
      row("founding among 5,000", usual("many"), usual("few")),
    ],
  );
}
