/*
 * Lets the user search the worklist by a single word or by the criteria of a drop-down panel, and
 * start afresh with a refresh button. The typed word lives in inbox, not here, so both the box and
 * the panel's Close button can change it. Either way of searching ends in inbox.search, which
 * receives a finished Search. Only whether the panel is open is local state.
 */
import { ActionIcon, Popover, TextInput } from "@mantine/core";
import { IconAdjustmentsHorizontal, IconRefresh, IconSearch, IconX } from "@tabler/icons-react";
import { type FormEvent, useState } from "react";
import { maxLength } from "../../../../contract/limits";
import { text } from "../../../common/texts/labels";
import { IconButton } from "../../../parts/icon-button";
import { remind } from "../dialogs";
import { useKind } from "../inbox-kind";
import type { InboxState } from "../use-inbox";
import { SearchPanel } from "./search-panel";
import { ALL, simpleSearch } from "./worklist";

function SearchBox({ inbox }: { inbox: InboxState }) {
  const { word, setWord, list } = inbox;
  const { searchWordMissing } = useKind();
  const { search } = list.query;
  // A search of kind "concern" does not count as one made here: it brings up no Clear button, and
  // clear leaves it in force.
  const isSearching = search !== undefined && search.kind !== "concern";
  const submit = (event: FormEvent) => {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // ALL is the value for "no restriction", so typing exactly that is answered with the same
    // reminder as an empty box.
    if (word && word !== ALL) void inbox.search(simpleSearch(word));
    else void remind(searchWordMissing());
  };
  // Empties the box and, if a search is in force, calls inbox.search with no argument to drop it.
  // A word that was typed but never sent is wiped without a request. The button also shows when
  // the box is empty but a search still applies, as after an advanced one.
  const clear = () => {
    setWord("");
    if (isSearching) void inbox.search();
  };
  return (
    <form onSubmit={submit}>
      <TextInput
        id="txtSearchWord"
        placeholder={text("default_search", "Search")}
        aria-label={text("inbox_searchtitle", "Search")}
        enterKeyHint="search"
        maxLength={maxLength.search}
        value={word}
        onChange={(event) => setWord(event.currentTarget.value)}
        rightSectionWidth={76}
        rightSection={
          <>
            {(word || isSearching) && (
              <ActionIcon
                variant="subtle"
                color="gray"
                aria-label={text("default_clear", "Clear")}
                onClick={clear}
              >
                <IconX size={17} />
              </ActionIcon>
            )}
            <ActionIcon
              type="submit"
              variant="subtle"
              aria-label={text("inbox_searchtitle", "Search")}
              data-button-name="inboxPageSearch"
            >
              <IconSearch size={19} />
            </ActionIcon>
          </>
        }
      />
    </form>
  );
}

/** The word to search for, the advanced search that drops down from it, and the way to a fresh list. */
export function SearchBar({ inbox }: { inbox: InboxState }) {
  const { projectId, search } = inbox.list.query;
  // The adjustments button toggles this, and a click outside or Escape resets it through
  // onDismiss. That way out leaves the typed word alone, unlike the panel's Close button.
  const [isOpen, setOpen] = useState(false);
  const advanced = text("inbox_advancedSearch", "Advanced search");
  return (
    <search id="advanceMobileSearch" className={`search-bar ${inbox.opened ? "advance-search-mobile" : ""}`}>
      <Popover
        opened={isOpen}
        onDismiss={() => setOpen(false)}
        position="bottom-end"
        width="target"
        shadow="lg"
        trapFocus
        returnFocus
        withOverlay
        overlayProps={{ bg: "var(--shade)" }}
        // The ARIA roles would land on the wrapper, which is no button.
        withRoles={false}
        // On a low screen its button scrolls away while the lower fields are filled in.
        hideDetached={false}
      >
        <Popover.Target>
          <div className="search-fields">
            <SearchBox inbox={inbox} />
            <IconButton
              icon={IconAdjustmentsHorizontal}
              label={advanced}
              aria-expanded={isOpen}
              data-active={search?.kind === "advance" || undefined}
              data-button-name="inboxPageSearchDropdownOpened"
              onClick={() => setOpen(!isOpen)}
            />
          </div>
        </Popover.Target>
        <Popover.Dropdown role="dialog" aria-label={advanced}>
          <SearchPanel
            projectId={projectId}
            search={search}
            onClose={() => {
              // Close drops the word in the box along with the panel.
              setOpen(false);
              inbox.setWord("");
            }}
            onSearch={(found) => {
              // The panel closes at once and does not wait for the result. SearchPanel calls this
              // only after its own checks have passed.
              setOpen(false);
              void inbox.search(found);
            }}
          />
        </Popover.Dropdown>
      </Popover>
      <IconButton
        id="refreshIcon"
        icon={IconRefresh}
        label={text("default_refresh", "Refresh")}
        data-button-name="inboxPageRefresh"
        // Unlike a reload, it leads from an open case to the list.
        onClick={() => location.assign(location.pathname + location.search)}
      />
    </search>
  );
}
