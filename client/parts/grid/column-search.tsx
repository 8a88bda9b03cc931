/*
 * Turns a row of search boxes into a row filter for a list. The hook holds two states: whether the
 * boxes are open, and the phrases last submitted, one for each column and in the same order.
 * Submitting the boxes replaces the phrases and closes the row; the filter and the summary are
 * both worked out from those phrases at each render. The caller must pass its rows through
 * `filter` itself, since the hook holds none.
 */
import { Button, TextInput } from "@mantine/core";
import { IconSearch } from "@tabler/icons-react";
import { useState } from "react";
import { text } from "../../common/texts/labels";
import { IconButton } from "../icon-button";
import classes from "./grid.module.css";
import type { Column } from "./types";
import { matching } from "./use-rows";

export type SearchedColumn<Row> = Column<Row> & { header: string; value(row: Row): string };

function SearchRow({ labels, onSearch }: { labels: string[]; onSearch(phrases: string[]): void }) {
  // Starts blank at each mounting, and the row is mounted only while open, so reopening it shows
  // empty boxes although the earlier phrases still filter.
  const [typed, setTyped] = useState(labels.map(() => ""));
  return (
    <form
      className={classes.searchRow}
      onSubmit={(event) => {
        // Without this the browser would send the form and reload the page.
        event.preventDefault();
        onSearch(typed);
      }}
    >
      {labels.map((label, i) => (
        <TextInput
          key={label}
          type="search"
          label={label}
          autoFocus={i === 0}
          value={typed[i]}
          onChange={({ currentTarget: { value } }) =>
            setTyped(typed.map((words, column) => (column === i ? value : words)))
          }
        />
      ))}
      <Button type="submit" variant="light">
        {text("default_search", "Search")}
      </Button>
    </form>
  );
}

/**
 * A search with one box a column, of which `every` or `some` filled one must match. `icon` goes into the grid's head and
 * opens `bar`, which goes into its toolbar and afterwards says what was searched for.
 */
export function useColumnSearch<Row>(columns: SearchedColumn<Row>[], mode: "every" | "some", label: string) {
  const [isOpen, setOpen] = useState(false);
  const [phrases, setPhrases] = useState<string[]>([]);
  // Pairs by position and drops blanks: phrases ["", " ann "] leave only the second column, with
  // "ann".
  const wanted = columns
    .map((column, i) => ({ column, phrase: phrases[i]?.trim() ?? "" }))
    .filter(({ phrase }) => phrase);
  const search = (typed: string[]) => {
    setPhrases(typed);
    setOpen(false);
  };
  const isFound = (row: Row) =>
    wanted[mode](({ column, phrase }) => matching([row], [column.value], phrase).length > 0);
  const summary = wanted.length > 0 && (
    <p className={classes.searched}>
      {wanted.map(({ column, phrase }) => `${column.header}: ${phrase}`).join(" · ")}
      <Button variant="subtle" size="compact-sm" onClick={() => search([])}>
        {text("default_reset", "Reset")}
      </Button>
    </p>
  );
  return {
    icon: (
      <IconButton icon={IconSearch} label={label} aria-expanded={isOpen} onClick={() => setOpen(!isOpen)} />
    ),
    bar: isOpen ? <SearchRow labels={columns.map(({ header }) => header)} onSearch={search} /> : summary,
    // With nothing wanted, `some` would be false for each row and hide the whole list, so the rows
    // pass untouched.
    filter: (rows: readonly Row[]) => (wanted.length > 0 ? rows.filter(isFound) : rows),
    clear: () => setPhrases([]),
  };
}
