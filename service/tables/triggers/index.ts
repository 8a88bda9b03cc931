import { accountNameRules } from "./account-names";
import { countingRules } from "./concern-counts";
import { tallyRules } from "./concern-tally";

/** Functions and triggers, replaced at every start: they need no migration. */
export const triggers = [...countingRules, ...tallyRules, ...accountNameRules];
