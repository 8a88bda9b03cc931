import { tallyRules } from "./concern-tally";
import { versionRules } from "./concern-version";

/** Functions and triggers, replaced at the first start after a change: they need no migration. */
export const triggers = [...tallyRules, ...versionRules];
