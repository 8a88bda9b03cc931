import type { Answer, Name, Request, Root } from "../../../contract/subjects";
import { whileBusy } from "../screen/busy";
import { callRestWebService, endRetries } from "./index";
import { type Options, tellOutcome } from "./outcome";

/** Loads what a click waits for, with the page locked. Changes nothing, so a retry gets a new answer. */
export const loadNow = <R extends Root, N extends Name<R>>(
  root: R,
  name: N,
  body: Request<R, N>,
  options: Options<Answer<R, N>> = {},
) => {
  const { anonymous } = options;
  const load = async () => {
    const answer = await callRestWebService(root, name, body, { anonymous, onLoss: "stay" });
    endRetries();
    return answer;
  };
  return tellOutcome(whileBusy(load), options);
};
