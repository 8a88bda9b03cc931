import { Button } from "@mantine/core";
import type { Query } from "../common/request/use-service";
import { retried } from "../common/signal";
import { text } from "../common/texts/labels";
import "./note.css";

/** The error state of a failed load. Its button loads all that has failed. No `message` where a dialog has told the reason. */
export const NotLoaded = ({ message }: { message?: string }) => (
  <div className="empty-state not-loaded">
    <p>
      <strong>{text("load_failed", "This could not be loaded.")}</strong>
      {message}
    </p>
    <Button variant="light" onClick={retried.emit}>
      {text("default_refresh", "Refresh")}
    </Button>
  </div>
);

type FailedQuery = Pick<Query<unknown>, "error">;

/** The error state of the first of these queries that has failed, if any has. */
export function QueryError({ of }: { of: FailedQuery | undefined | FailedQuery[] }) {
  const failed = [of].flat().find((query) => query?.error);
  return failed && <NotLoaded message={failed.error} />;
}
