import { Button } from "@mantine/core";
import type { Alias } from "../../../common/texts/use-aliases";
import classes from "../customers.module.css";
import { rowsOfPage } from "../row-window";

/** Moves between the windows that the service cuts; the grid's own pager moves within one. */
export function WindowPager({
  page,
  onPage,
  alias,
}: {
  page: number;
  onPage(page: number): void;
  alias: Alias;
}) {
  const [first, last] = rowsOfPage(page);
  return (
    <div className={classes.pager}>
      <p>
        Displaying Items From {first} To {last}
      </p>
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
