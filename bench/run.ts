/*
 * Runs the benchmarks named on the command line, or all of them when none is named. They run one
 * after another, so that they do not compete for the machine, and a failing one ends the run.
 */
import { benchClients } from "./clients";
import { benchCredentials } from "./credentials";
import { benchCustomers } from "./customers";
import { benchDashboardData, benchDashboardPage } from "./dashboards";
import { benchEveryPage } from "./every-page";
import { benchGeo } from "./geo";
import { benchInbox } from "./inbox";
import { benchLoad } from "./load";
import { benchLookupLists } from "./lookup-lists";
import { benchNotices } from "./notices";
import { benchPages } from "./pages";
import { benchPeople } from "./people";
import { benchReporter } from "./reporter";
import { benchRules } from "./rules";
import { benchSignUp } from "./sign-up";
import { benchStart } from "./start";
import { benchWeights } from "./weights";

/** `npm run bench` runs all, `npm run bench pages start` some of them. */
const benches: Record<string, () => Promise<unknown>> = {
  start: benchStart,
  pages: benchPages,
  "every-page": benchEveryPage,
  clients: benchClients,
  reporter: benchReporter,
  weights: benchWeights,
  inbox: benchInbox,
  "dashboard-data": benchDashboardData,
  "dashboard-page": benchDashboardPage,
  customers: benchCustomers,
  rules: benchRules,
  credentials: benchCredentials,
  "lookup-lists": benchLookupLists,
  people: benchPeople,
  "sign-up": benchSignUp,
  notices: benchNotices,
  load: benchLoad,
  geo: benchGeo,
};

/**
 * The first two arguments are node and the script.
 */
const chosen = process.argv.slice(2);
// The table decides the order, not the command line: `pages start` runs `start` first. A name that
// is not in the table is passed over.
for (const [name, bench] of Object.entries(benches))
  if (chosen.length === 0 || chosen.includes(name)) await bench();
