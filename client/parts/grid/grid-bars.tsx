/*
 * Holds what surrounds a grid's table: its wording, the search box above and the foot with row
 * counts and paging below. The wording is a set of templates whose marks, such as `_START_`, the
 * foot replaces with numbers. The box keeps just the typed text and the foot keeps no state;
 * phrase, page and page size are reported to the owner through callbacks, and the page and its
 * size come back as props.
 */
import { Button, NativeSelect, Pagination, TextInput } from "@mantine/core";
import { IconSearch } from "@tabler/icons-react";
import { useEffect, useEffectEvent, useState } from "react";
import { saved } from "../../common/request/save";
import { text } from "../../common/texts/labels";
import { isEnter } from "../../common/typed/composed-words";
import classes from "./grid.module.css";
import type { GridTexts } from "./types";

/**
 * A function, so that the labels are looked up at each call and not once when the module loads.
 * There is no `filtered` text here, so the foot leaves that part out unless the caller adds one.
 */
export const defaultTexts = (): GridTexts => ({
  empty: text("default_norecordsfount", "No Records Found"),
  noMatch: text("default_norecordsfount", "No Records Found"),
  search: text("default_search", "Search"),
  info: `_START_–_END_ ${text("selectInput_of", "of")} _TOTAL_`,
  previous: text("default_previous", "Previous"),
  next: text("default_next", "Next"),
  number: "#",
});

/** For the screens whose grids speak in the longer wording of the label files. */
export const labelledGridTexts = (): Partial<GridTexts> => ({
  empty: text("sEmptyTable", "No data available in table"),
  noMatch: text("sZeroRecords", "No matching records found"),
  search: text("sSearch", "Search:").replace(/\s*[:：]$/, ""),
  info: text("sInfo", "Showing _START_ to _END_ of _TOTAL_ entries"),
  filtered: text("sInfoFiltered", "(filtered from _MAX_ total entries)"),
  previous: text("oPaginate_sPrevious", "Previous"),
  next: text("oPaginate_sNext", "Next"),
});

interface SearchProps {
  id?: string;
  label: string;
  /** Searches when its button or Enter is pressed, not while typing. */
  hasButton?: boolean;
  /**
   * Gets the phrase as typed, untrimmed, and "" when the box is emptied.
   */
  onSearch(phrase: string): void;
}

export function SearchBox({ id, label, hasButton, onSearch }: SearchProps) {
  const [typed, setTyped] = useState("");
  // Without a button each change searches at once. With one, typing "an" only fills the box, but
  // emptying it still searches, so that the full list returns without another press.
  const type = (phrase: string) => {
    setTyped(phrase);
    if (!hasButton || !phrase) onSearch(phrase);
  };
  // Otherwise a search that was over before could hide what has just been saved.
  const showSaved = useEffectEvent(() => typed && type(""));
  // The effect event reads the latest `typed`, so the subscription need not be renewed at each
  // key; what `subscribe` returns serves as the clean-up.
  useEffect(() => (hasButton ? saved.subscribe(showSaved) : undefined), [hasButton]);
  return (
    <div className={classes.search}>
      <TextInput
        id={id}
        type="search"
        aria-label={label}
        placeholder={label}
        leftSection={<IconSearch size={16} />}
        value={typed}
        onChange={(event) => type(event.currentTarget.value)}
        onKeyDown={(event) => {
          if (!isEnter(event)) return;
          // Keeps Enter from also submitting a form that the grid may stand in.
          event.preventDefault();
          onSearch(typed);
        }}
      />
      {hasButton && (
        <Button variant="light" onClick={() => onSearch(typed)}>
          {text("default_search", "Search")}
        </Button>
      )}
    </div>
  );
}

interface FootProps {
  page: number;
  pageSize: number;
  hasPageSizes?: boolean;
  total: number;
  /**
   * The number of rows before the search; where it equals `total`, no filter is mentioned.
   */
  unfiltered: number;
  texts: GridTexts;
  /**
   * Leaves out the page numbers and makes the remaining controls larger.
   */
  isNarrow: boolean;
  onPage(page: number): void;
  onPageSize(size: number): void;
}

export function GridFoot({
  page,
  pageSize,
  hasPageSizes,
  total,
  unfiltered,
  texts,
  isNarrow,
  onPage,
  onPageSize,
}: FootProps) {
  // Page 3 at 10 a page, with 23 found of 40, gives 21 for `_START_`, 23 for `_END_` since the
  // last page is cut at the total, and 40 for `_MAX_`. Each `replace` fills only the first
  // occurrence of its mark, so a label should use a mark once.
  const info = (texts.filtered && unfiltered > total ? `${texts.info} ${texts.filtered}` : texts.info)
    .replace("_MAX_", String(unfiltered))
    .replace("_START_", String((page - 1) * pageSize + 1))
    .replace("_END_", String(Math.min(page * pageSize, total)))
    .replace("_TOTAL_", String(total));
  return (
    <div className={classes.foot}>
      <p role="status">{info}</p>
      {hasPageSizes && (
        <NativeSelect
          size="xs"
          className={classes.pageSize}
          label={text("grid_pageSize", "Rows per page")}
          data={["10", "25", "50", "100"]}
          value={pageSize}
          onChange={(event) => onPageSize(Number(event.currentTarget.value))}
        />
      )}
      {total > pageSize && (
        <Pagination
          value={page}
          total={Math.ceil(total / pageSize)}
          onChange={onPage}
          withPages={!isNarrow}
          size={isNarrow ? 44 : "md"}
          gap={6}
          getControlProps={(control) => ({ "aria-label": control === "next" ? texts.next : texts.previous })}
        />
      )}
    </div>
  );
}
