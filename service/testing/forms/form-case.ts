import type { Name, Request, Root } from "../../../contract/subjects";
import type { Person } from "../service";

type Body<R extends Root, N extends Name<R>> = Omit<Request<R, N>, "loaded" | "overwrites">;

interface Changes<R extends Root, N extends Name<R>> {
  /** Whose form it is; the administrator's where nobody is named. */
  loginName?: string;
  /** The request of the form that has just been opened, in which nothing was changed yet. */
  load(who: Person): Promise<Body<R, N>>;
  /** The request with what a colleague changes meanwhile, and with the own change. */
  theirs(body: Body<R, N>): Body<R, N>;
  own(body: Body<R, N>): Body<R, N>;
}

export interface FormCase extends Changes<Root, never> {
  root: Root;
  name: string;
}

/** An edit form, for the test that saves each one beside a colleague. */
export const formCase = <R extends Root, N extends Name<R>>(
  root: R,
  name: N,
  changes: Changes<NoInfer<R>, NoInfer<N>>,
) => ({ root, name, ...changes }) as unknown as FormCase;
