/*
 * The command that makes the help's pictures and the manual. It picks jobs by the words given,
 * starts a demo, takes the jobs one after another in one browser, and prints the manual at the
 * end. A failing job does not stop the others, but it sets the exit code, and then the manual is
 * not printed.
 */
import { resolve } from "node:path";
import { type Browser, type BrowserContextOptions, chromium } from "@playwright/test";
import { buildClientIfNeeded } from "../../build/if-needed";
import { screenshotSize } from "../../client/frame/help/screenshot-lists";
import { signIn } from "../../journeys/people";
import { findChromium } from "../chromium";
import { takePicture } from "./camera";
import { startDemo } from "./demo";
import { type Job, jobs } from "./jobs";
import { printManual } from "./manual";

/**
 * Takes the pictures of the help and the README from a fresh demo, then prints the manual.
 * `npm run help -- Inbox readme` takes only the jobs with such a word in their name; `-- pdf` only prints.
 */
const words = process.argv.slice(2);
/**
 * No words means all jobs; otherwise one matching word is enough, with case counting.
 */
const chosen = jobs.filter(({ name }) => words.length === 0 || words.some((word) => name.includes(word)));
const root = resolve(import.meta.dirname, "../..");

async function take(browser: Browser, baseURL: string, job: Job) {
  // Each person gets a context of their own, so several can be signed in at once. The job's
  // options come last and so win over the defaults.
  async function signInAs(login: string, options?: BrowserContextOptions) {
    const context = await browser.newContext({
      baseURL,
      viewport: screenshotSize,
      locale: "en-US",
      reducedMotion: "reduce",
      ...options,
    });
    const page = await context.newPage();
    await signIn(page, login);
    // Signing in is over once the address has left the landing page; before that a scene could
    // start too early.
    await page.waitForURL(/pages\/(?!landing)/, { waitUntil: "networkidle" });
    return page;
  }
  const page = await signInAs(job.login, job.browser);
  const stage = { page, signInAs, isStakeholder: job.login.startsWith("stakeholder") };
  try {
    // All pictures of a job share one page, so each scene starts from where the last one ended.
    for (const [file, scene] of job.pictures)
      await takePicture(page, resolve(root, file), await scene(stage));
  } catch (error) {
    // Taken before the context closes, since the page is gone after that.
    await page.screenshot({ path: resolve(root, `test-results/help/${job.name}.png`) });
    throw error;
  } finally {
    await page.context().close();
  }
}

async function takeChosen(browser: Browser) {
  await buildClientIfNeeded();
  const demo = await startDemo();
  for (const job of chosen)
    await take(browser, demo.url, job).then(
      () => console.log(`${job.name}: ${job.pictures.length}`),
      (error) => {
        console.error(`${job.name} failed; test-results/help has its last screen.\n${error}`);
        // Setting the code instead of throwing lets the remaining jobs run and the demo be
        // stopped.
        process.exitCode = 1;
      },
    );
  await demo.stop();
}

/**
 * Checked before a browser starts, so a misspelt word fails at once. The word pdf passes without a
 * job of that name: no job is chosen then, and only the printing is left.
 */
const unknown = words.find((word) => word !== "pdf" && !jobs.some(({ name }) => name.includes(word)));
if (unknown) {
  console.error(`No job is called "${unknown}". There are:\n${jobs.map(({ name }) => name).join("\n")}`);
  process.exit(1);
}
const browser = await chromium.launch({ executablePath: findChromium() });
try {
  if (chosen.length > 0) await takeChosen(browser);
  if (!process.exitCode) await printManual(browser, root);
} finally {
  await browser.close();
}
