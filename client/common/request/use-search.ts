import { useState } from "react";
import type { Name, Request, Root } from "../../../contract/subjects";
import type { AnswerTexts } from "./answer-texts";
import { useService } from "./use-service";

/**
 * A request that a button sends; `send()` without a body drops the result. `key` changes with the body, to start a
 * grid on its first page.
 */
export function useSearch<R extends Root, N extends Name<R>>(
  root: R,
  name: N,
  options?: { texts?: AnswerTexts },
) {
  const [body, setBody] = useState<Request<R, N>>();
  const query = useService(root, name, body, { empty: [200, 201], ...options });
  const key = body && JSON.stringify(body);
  const send = (next?: Request<R, N>) =>
    next && JSON.stringify(next) === key ? query.reload() : setBody(next);
  return { body, key, query, send };
}
