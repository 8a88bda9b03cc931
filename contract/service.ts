import type { caseInbox } from "./case-inbox";
import type { concerns } from "./concerns";
import type { AnswerOf, Envelope, Loose, RequestOf } from "./endpoint";
import type { labels } from "./labels";
import type { shell } from "./shell";
import type { signIn } from "./sign-in";
import type { survey } from "./survey";
import type { translation } from "./translation";
import type { waysIn } from "./ways-in";

/** All endpoints, by service root and name. A new subject joins here. */
export type Service = typeof signIn &
  typeof waysIn &
  typeof survey &
  typeof labels &
  typeof translation &
  typeof caseInbox &
  typeof concerns &
  typeof shell;

export type Root = keyof Service & string;
export type Name<R extends Root> = keyof Service[R] & string;
export type Request<R extends Root, N extends Name<R>> = Loose<RequestOf<Service[R][N]>>;
/** The fields beside the code are there when the code is one of success: see `accepted`. */
export type Answer<R extends Root, N extends Name<R>> = Envelope & Partial<AnswerOf<Service[R][N]>>;
