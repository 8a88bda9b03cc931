import { accountNameRules } from "./account-names";
import { countingRules } from "./concern-counts";

/** Functions and triggers, replaced at every start: they need no migration. */
export const triggers = [...countingRules, ...accountNameRules];
