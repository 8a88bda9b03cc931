import type caseInbox from "./added/case-inbox.json";
import type clients from "./added/clients.json";
import type concerns from "./added/concerns.json";
import type credentials from "./added/credentials.json";
import type customers from "./added/customers.json";
import type dashboards from "./added/dashboards.json";
import type geo from "./added/geo.json";
import type kit from "./added/kit.json";
import type lookupLists from "./added/lookup-lists.json";
import type messages from "./added/messages.json";
import type notices from "./added/notices.json";
import type people from "./added/people.json";
import type rules from "./added/rules.json";
import type shell from "./added/shell.json";
import type signIn from "./added/sign-in.json";
import type signUp from "./added/sign-up.json";
import type survey from "./added/survey.json";

/** The keys of the texts that the label files lack. */
export type AddedKey = keyof (typeof signIn &
  typeof shell &
  typeof survey &
  typeof concerns &
  typeof caseInbox &
  typeof lookupLists &
  typeof people &
  typeof clients &
  typeof credentials &
  typeof signUp &
  typeof notices &
  typeof messages &
  typeof dashboards &
  typeof rules &
  typeof customers &
  typeof geo &
  typeof kit);
