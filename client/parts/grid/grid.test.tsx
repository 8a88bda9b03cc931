/*
 * Draws grids and dialogs into a real DOM and checks what a user would then read there. `render`
 * mounts a screen and hands back helpers bound to its own page; a test acts through them, or emits
 * `saved` and `refused` by hand in place of a real request, and then compares the row texts. Each
 * change runs inside `act`, so that effects have settled before the next expectation. Pages stay
 * in the body afterwards, which is why lookups start from `page` and not from `document`.
 */
import { MantineProvider } from "@mantine/core";
import { act, type ReactNode } from "react";
import { createRoot } from "react-dom/client";
import { expect, test } from "vitest";
import { refused, saved } from "../../common/request/save";
import { DialogFrame } from "../dialog-frame";
import { foldColumns } from "./columns";
import { DataGrid } from "./data-grid";
import { matching } from "./use-rows";

// React warns about `act` unless this flag is set before the first render.
Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true });

/**
 * `show` draws into the same root again, so a second call updates the mounted component and keeps
 * its state, such as the page it is on.
 */
function render(first: ReactNode) {
  const page = document.body.appendChild(document.createElement("div"));
  const root = createRoot(page);
  const show = (screen: ReactNode) => act(() => root.render(<MantineProvider>{screen}</MantineProvider>));
  show(first);
  return {
    page,
    show,
    // Cell texts are joined without a gap: "1room 9" is the number 1 followed by the name "room
    // 9".
    rows: () => [...page.querySelectorAll("tr[data-row]")].map((row) => row.textContent),
    // A selector that finds nothing is passed over silently and shows only in the expectation that
    // follows.
    click: (selector: string) => act(() => page.querySelector<HTMLElement>(selector)?.click()),
  };
}

const columns = [{ header: "Name", value: (name: string) => name }];

test("sorts over all pages, and leaves a page that has become empty", () => {
  const grid = (names: string[]) => (
    <DataGrid label="Rooms" rows={names} columns={columns} pageSize={2} numbered />
  );
  const { rows, click, show } = render(grid(["room 10", "Zoo", "room 9"]));
  click("th button");
  // Numeric collation puts 9 before 10, and with two rows to a page "Zoo" moves to the second.
  expect(rows()).toEqual(["1room 9", "2room 10"]);
  click("[aria-label=Next]");
  expect(rows()).toEqual(["3Zoo"]);
  show(grid(["Attic"]));
  expect(rows()).toEqual(["1Attic"]);
});

test("a refusal never looks like an empty list", () => {
  const query = { data: undefined, isLoading: false, error: "No permission", reload() {} };
  const { page } = render(<DataGrid label="Rooms" query={query} rows={() => ["a"]} columns={columns} />);
  expect(page.textContent).toContain("No permission");
  expect(page.textContent).not.toContain("No Records Found");
});

test("a search ignores case, accents and the width of letters", () => {
  expect(matching(["Café", "Hall"], [(name) => name], " CAFE ")).toEqual(["Café"]);
  // The dotless ı does not decompose into an i and a mark, so stripping accents alone would not
  // find this name.
  expect(matching(["Işık", "Łuka"], [(name) => name], "isik")).toEqual(["Işık"]);
  expect(matching(["３階（ＡＢＣ）", "3階(ABC)", "4階"], [(name) => name], "３階(abc")).toHaveLength(2);
});

test("a search that was pressed ends with a save, one that follows the typing goes on", () => {
  for (const hasButton of [true, false]) {
    const rooms = (
      <DataGrid label="Rooms" rows={["Hall", "Attic"]} columns={columns} search={{ hasButton }} />
    );
    const { page, rows, click } = render(rooms);
    const box = page.querySelector("input") as HTMLInputElement;
    // React overrides `value` on the element itself to track it. Plain assignment would update
    // that record too, and the input event would then count as no change.
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set?.call(box, "hall");
    act(() => void box.dispatchEvent(new Event("input", { bubbles: true })));
    click("[class*=search] button");
    expect(rows()).toEqual(["Hall"]);
    act(refused.emit);
    expect(rows()).toEqual(["Hall"]);
    act(saved.emit);
    expect([box.value, rows()]).toEqual(hasButton ? ["", ["Hall", "Attic"]] : ["hall", ["Hall"]]);
  }
});

test("a list turns to the entry that a save has added, and not to a colleague's", () => {
  const list = (data: string[]) => {
    const query = { data, isLoading: false, error: undefined, reload() {} };
    const rows = (names: string[]) => names.map((name) => ({ name }));
    const columns = [{ header: "Name", value: (row: { name: string }) => row.name }];
    return <DataGrid label="Rooms" query={query} rows={rows} columns={columns} pageSize={1} />;
  };
  const { rows, show } = render(list(["Hall"]));
  // No save came before this answer, so the new row is taken for somebody else's and the page
  // stays.
  show(list(["Hall", "Attic"]));
  expect(rows()).toEqual(["Hall"]);
  // The rows known now are remembered, so "Cellar" is the single new one in the next answer: place
  // 2, which is the third page at one row each.
  act(saved.emit);
  show(list(["Hall", "Attic", "Cellar"]));
  expect(rows()).toEqual(["Cellar"]);
});

test("columns fold from the right, but for the first and those to keep", () => {
  const all = [{ header: "a" }, { header: "b" }, { header: "c" }, { header: "d", stays: true }];
  const shownIn = (width: number) =>
    foldColumns(all, width)
      .shown.map(({ header }) => header)
      .join("");
  // At 519 "c" goes first, because "d" to its right stays; at 100 "b" goes too, while "a" is kept
  // as the first column.
  expect([520, 519, 100].map(shownIn)).toEqual(["abcd", "abd", "ad"]);
});

test("closing a dialog leaves the one around it open", () => {
  const closed: string[] = [];
  const { page } = render(
    <DialogFrame id="outer" opened onClose={() => closed.push("outer")}>
      <DialogFrame id="inner" opened onClose={() => closed.push("inner")}>
        text
      </DialogFrame>
    </DialogFrame>,
  );
  const inner = page.querySelector("#inner") as HTMLDialogElement;
  act(() => void inner.dispatchEvent(new Event("cancel")));
  // A browser has already closed the dialog when it fires `close`, so the test does the same.
  inner.open = false;
  act(() => void inner.dispatchEvent(new Event("close")));
  expect(closed).toEqual(["inner", "inner"]);
});
