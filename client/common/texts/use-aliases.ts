/*
 * Loads the organisation's own label texts for one language and returns the query with a lookup
 * over its answer.
 */
import { asOperation } from "../request/answer-texts";
import { useService } from "../request/use-service";
import { contextAsTexts } from "../signed-in/user";

/** An organisation's own text for a label key, else the built-in one. */
export type Alias = (key: string, builtIn?: string) => string;

export function useAliases(langId: string, operation?: string) {
  const body = { ...contextAsTexts(), langId };
  const query = useService("restAdminWsUrl", "langLabelRequest", body, asOperation(operation));
  const alias: Alias = (key, builtIn = key) => {
    // The last entry of a label wins. While the answer is under way, or where the name is empty or
    // "null", the built-in text stands.
    const own = query.data?.labelList?.findLast(({ label }) => label === key)?.aliasName;
    return own && own !== "null" ? own : builtIn;
  };
  return { query, alias };
}
