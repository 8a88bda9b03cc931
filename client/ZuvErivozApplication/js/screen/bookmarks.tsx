/*
 * Lists the map bookmarks and lets the user open, add, rename and remove them. Every change goes
 * through store, which updates the module's current list, the stored copy and the component's
 * state together. Clicking a name shows its extent in the map view, and the bookmark held in
 * edited is drawn as a NameField instead of a button.
 */
import { Button, TextInput, UnstyledButton } from "@mantine/core";
import { IconPencil, IconTrash } from "@tabler/icons-react";
import { useState } from "react";
import { confirm } from "../../../common/screen/dialogs";
import { isEnter } from "../../../common/typed/composed-words";
import { IconButton } from "../../../parts/icon-button";
import type { GeoPageContext } from "../page-context";
import { showAlert } from "../requests";
import {
  afterClearing,
  type Bookmark,
  cornersOf,
  readBookmarks,
  refreshBookmarks,
  toBookmark,
} from "./stored-bookmarks";
import classes from "./utilities.module.css";

/**
 * The text lives in the input until it loses focus. Enter only blurs the field, so both ways of
 * finishing run onDone once, through onBlur. A blank text falls back to the old name.
 */
function NameField({ name, onDone }: { name: string; onDone(name: string): void }) {
  return (
    <TextInput
      size="xs"
      flex={1}
      aria-label="Name of the bookmark"
      autoFocus
      maxLength={60}
      defaultValue={name}
      onFocus={({ target }) => target.select()}
      onBlur={({ target }) => onDone(target.value.trim() || name)}
      onKeyDown={(event) => isEnter(event) && event.currentTarget.blur()}
    />
  );
}

/** Outlives the pane: an emptied list stays empty until the page is opened again. */
let current: Bookmark[] | undefined;

export function Bookmarks({ page }: { page: GeoPageContext }) {
  // Storage is read only while current is unset; later mounts take the list as the last change
  // left it.
  const [bookmarks, setBookmarks] = useState(() => current ?? readBookmarks());
  // Holds the bookmark object itself and is compared by identity, since two bookmarks may have the
  // same name.
  const [edited, setEdited] = useState<Bookmark>();

  // Leaving out toEdit ends any renaming, which is how a finished NameField turns back into a
  // button.
  function store(changed: Bookmark[], toEdit?: Bookmark) {
    current = changed;
    refreshBookmarks(changed);
    setBookmarks(changed);
    setEdited(toEdit);
  }

  function add() {
    // The new bookmark takes the extent now in view. The same object goes into the list and into
    // toEdit, so the identity check matches and its name field opens at once.
    const added = toBookmark("Untitled", page.map.getView().calculateExtent());
    store([...bookmarks, added], added);
  }

  async function clearBookmarks() {
    if (!(await confirm({ message: "Click OK to remove your map bookmarks.", no: "Cancel", yes: "OK" })))
      return;
    // afterClearing decides what stays, so the list need not be empty afterwards.
    store(afterClearing(bookmarks));
    void showAlert("Bookmarks Removed.");
  }

  return (
    <>
      <ul id="bookmarks" className={classes.bookmarks}>
        {bookmarks.map((bookmark, i) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: names may repeat, and bookmarks have no ids.
          <li key={i}>
            {edited === bookmark ? (
              <NameField
                name={bookmark.name}
                onDone={(name) =>
                  store(bookmarks.map((each) => (each === bookmark ? { ...bookmark, name } : each)))
                }
              />
            ) : (
              <UnstyledButton onClick={() => page.view.show({ extent: cornersOf(bookmark) })}>
                {bookmark.name}
              </UnstyledButton>
            )}
            <IconButton
              icon={IconPencil}
              label="Rename"
              subject={bookmark.name}
              onClick={() => setEdited(bookmark)}
            />
            <IconButton
              icon={IconTrash}
              label="Remove"
              subject={bookmark.name}
              onClick={() => store(bookmarks.filter((each) => each !== bookmark))}
            />
          </li>
        ))}
      </ul>
      <footer>
        <Button size="xs" variant="light" onClick={add}>
          Add Bookmark
        </Button>
        <Button id="clear-storage" size="xs" variant="default" onClick={clearBookmarks}>
          Remove Map Bookmarks
        </Button>
      </footer>
    </>
  );
}
