import type { Contracts } from "../contract/subjects";
import { subject as caseInbox } from "./case-inbox/subject";
import { subject as clients } from "./clients/subject";
import { subject as concerns } from "./concerns/subject";
import { subject as credentials } from "./credentials/subject";
import { subject as customers } from "./customers/subject";
import { subject as dashboards } from "./dashboards/subject";
import { subject as geo } from "./geo/subject";
import { subject as lookupLists } from "./lookup-lists/subject";
import { subject as notices } from "./notices/subject";
import { subject as people } from "./people/subject";
import type { ServiceSubject } from "./requests/subject";
import { subject as rules } from "./rules/subject";
import { subject as shell } from "./shell/subject";
import { subject as signIn } from "./sign-in/subject";
import { subject as signUp } from "./sign-up/subject";
import { subject as survey } from "./survey/subject";

/** A subject that is missing here does not compile. Demo rows are added in this order. */
export const subjects: { [Name in keyof Contracts]: ServiceSubject<Contracts[Name]> } = {
  signIn,
  shell,
  clients,
  lookupLists,
  people,
  credentials,
  signUp,
  survey,
  concerns,
  caseInbox,
  customers,
  rules,
  notices,
  dashboards,
  geo,
};
