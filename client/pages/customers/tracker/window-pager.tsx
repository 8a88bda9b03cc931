import { Button } from "@mantine/core";
import type { Alias } from "../../../common/texts/use-aliases";
import classes from "../customers.module.css";
import { rowsOfPage } from "../row-window";

/** Moves between the windows that the service cuts; the grid's own pager moves within one. */
export function WindowPager({
  page,
  count = 0,
  onPage,
  alias,
}: {
  page: number;
  /** How many rows the window holds. */
  count?: number;
  onPage(page: number): void;
  alias: Alias;
}) {
  const [first] = rowsOfPage(page);
  return (
    <div className={classes.pager}>
      <p>{count > 0 && `Displaying Items From ${first} To ${first + count - 1}`}</p>
      <Button
        variant="default"
        title={alias("previous", "Previous")}
        disabled={page === 1}
        onClick={() => onPage(page - 1)}
      >
        {alias("previous", "Previous")}
      </Button>
      <Button variant="default" title={alias("next", "Next")} onClick={() => onPage(page + 1)}>
        {alias("next", "Next")}
      </Button>
    </div>
  );
}
