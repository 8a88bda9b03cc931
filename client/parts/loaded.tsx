import type { ReactNode } from "react";
import type { Query } from "../common/request/use-service";
import { NotLoaded } from "./not-loaded";
import { Spinner } from "./note";

/** Renders a query's data, or its loading or error state. */
export function Loaded<Data>({ query, children }: { query: Query<Data>; children(data: Data): ReactNode }) {
  if (query.error) return <NotLoaded message={query.error} />;
  if (query.data !== undefined) return children(query.data);
  return query.isLoading ? <Spinner /> : null;
}
