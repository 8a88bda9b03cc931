import { keepPreviousData, notifyManager, QueryClient, useQuery } from "@tanstack/react-query";
import type { Envelope } from "../../../contract/endpoint";
import type { Answer, Name, Request, Root } from "../../../contract/subjects";
import { restored, retried } from "../signal";
import { type AnswerTexts, failureText, refusalText } from "./answer-texts";
import { callRestWebService, RequestFailed } from "./index";
import { refused, saved } from "./save";
import { together } from "./together";

export interface Query<Data> {
  /** Missing while the first answer is on its way, after a failure, and while nothing is asked. */
  data: Data | undefined;
  /** With `keepPrevious`: `data` still answers the request before. */
  isPrevious?: boolean;
  isLoading: boolean;
  /** What to tell the person about a refusal or a failed exchange. */
  error: string | undefined;
  reload(): void;
}

interface Options {
  /** The codes that mean "there is nothing": their answers count as data, without the promised fields. */
  empty?: readonly number[];
  texts?: AnswerTexts;
  /** Shows the last answer until the next one is there: for paging. */
  keepPrevious?: boolean;
  anonymous?: boolean;
  /** Runs after every exchange, without an answer where it broke down. */
  onSettled?(answer?: Envelope, error?: RequestFailed): void;
}

type Data<R extends Root, N extends Name<R>, O> = O extends { empty: readonly number[] }
  ? Answer<R, N>
  : Required<Answer<R, N>>;

// No caching or background refetch: a form may have been filled from an answer.
const client = new QueryClient({
  defaultOptions: {
    queries: {
      retry: false,
      gcTime: 0,
      refetchOnWindowFocus: false,
      refetchOnReconnect: false,
      networkMode: "always",
    },
  },
});
// The library's own timer would hold each answer back behind the next frame.
notifyManager.setScheduler(queueMicrotask);
for (const changed of [saved, restored]) changed.subscribe(() => void client.invalidateQueries());
/** Set while the loads after a refusal start. */
let isAfterRefusal = false;
refused.subscribe(() => {
  isAfterRefusal = true;
  void client.invalidateQueries();
  isAfterRefusal = false;
});
const hasFailed = ({ state }: { state: { status: string } }) => state.status === "error";
// One that is under way already is not sent again.
retried.subscribe(() => void client.refetchQueries({ predicate: hasFailed }, { cancelRefetch: false }));

/** Loads an answer, again whenever the body changes or something was saved. Without a body nothing is asked. */
export function useService<R extends Root, N extends Name<R>, const O extends Options = object>(
  root: R,
  name: N,
  body: Request<R, N> | undefined,
  options?: O,
): Query<Data<R, N, O>> {
  const { empty = [], texts, keepPrevious, anonymous, onSettled }: Options = options ?? {};
  const load = async (kept?: unknown): Promise<unknown> => {
    const exchange = callRestWebService(root, name, body as Request<R, N>, { anonymous });
    if (onSettled) exchange.then(onSettled, (error) => kept || onSettled(undefined, error));
    const answer = await together(exchange);
    const code = Number(answer.responseCode);
    if (code !== 100 && !empty.includes(code)) throw new Error(refusalText(answer, texts));
    return answer;
  };
  const queryKey = [root, name, body];
  const queryFn = () => {
    // Where such a load fails, the form keeps its lists and what was typed, and nothing more is told.
    const kept = isAfterRefusal ? client.getQueryData(queryKey) : undefined;
    return kept ? load(kept).catch(() => kept) : load();
  };
  const request = { queryKey, queryFn };
  const enabled = body !== undefined;
  // Asked while rendering, so that the service works while the screen is drawn.
  if (enabled && !client.getQueryState(request.queryKey)) void client.prefetchQuery(request);
  const query = useQuery(
    { ...request, enabled, placeholderData: keepPrevious ? keepPreviousData : undefined },
    client,
  );
  const error = query.isFetching ? null : query.error;
  return {
    data: error ? undefined : (query.data as Data<R, N, O> | undefined),
    isPrevious: query.isPlaceholderData,
    isLoading: query.isFetching,
    error: error instanceof RequestFailed ? failureText(error, texts) : error?.message,
    reload: () => void query.refetch(),
  };
}
