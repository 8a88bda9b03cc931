import { caseInbox } from "./case-inbox";
import { clients } from "./clients";
import { concerns } from "./concerns";
import { credentials } from "./credentials";
import { customers } from "./customers";
import { dashboards } from "./dashboards";
import type { AnswerOf, Envelope, Loose, RequestOf } from "./endpoint";
import { geo } from "./geo";
import { lookupLists } from "./lookup-lists";
import { notices } from "./notices";
import { people } from "./people";
import { rules } from "./rules";
import { shell } from "./shell";
import { signIn } from "./sign-in";
import { signUp } from "./sign-up";
import { survey } from "./survey";

/** The one list of subjects. Pages import its types only. */
export const contracts = {
  signIn,
  shell,
  survey,
  concerns,
  caseInbox,
  lookupLists,
  people,
  clients,
  credentials,
  signUp,
  notices,
  dashboards,
  rules,
  customers,
  geo,
};
export type Contracts = typeof contracts;

type Intersection<U> = (U extends unknown ? (part: U) => void : never) extends (whole: infer I) => void
  ? I
  : never;

/** All endpoints, by service root and name. */
type Service = Intersection<Contracts[keyof Contracts]>;

export type Root = keyof Service & string;
export type Name<R extends Root> = keyof Service[R] & string;
export type Request<R extends Root, N extends Name<R>> = Loose<RequestOf<Service[R][N]>>;
/** The fields beside the code are there when the code is one of success: see `accepted`. */
export type Answer<R extends Root, N extends Name<R>> = Envelope & Partial<AnswerOf<Service[R][N]>>;
