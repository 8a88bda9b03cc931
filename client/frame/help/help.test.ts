/*
 * Checks the help pictures from two sides. The first test runs the tab and picture lookups as the
 * guide does and compares names and counts; the second compares the lists with the files on disk.
 */
import { readdirSync, readFileSync } from "node:fs";
import { join, relative } from "node:path";
import { expect, test } from "vitest";
import { manualPath } from "./manual";
import { type Audience, screenshotLists } from "./screenshot-lists";
import { getImagesByTabName, getTabNameForSlider } from "./tabs";

/**
 * Shared by two rows, since "Manager" counts as "HM" and a member manager's tabs are the same
 * under either admin flag.
 */
const manager = "Dashboard 5, Alerts 8, Inbox 9, Report Incident 6, Messages 3";

// The last two rows expect no tabs: the flag is case-sensitive and "XX" is no known role.
test.each<[Audience, role: string, adminFlag: string, tabs: string]>([
  ["member", "ST", "N", "Report Incident 6, Messages 5"],
  ["member", "TH", "Y", "Dashboard 5, Inbox 9, Report Incident 8, Messages 5"],
  ["member", "HM", "N", manager],
  ["member", "Manager", "Y", manager],
  ["stakeholder", "ST", "N", "Report Feedback 6, Messages 5"],
  ["stakeholder", "TH", "N", "Dashboard 5, Inbox 9, Report Feedback 7, Messages 5"],
  ["stakeholder", "HM", "N", "Dashboard 4, Inbox 7"],
  ["stakeholder", "HM", "Y", "Dashboard 4, Alerts 8, Inbox 7, Messages 3"],
  ["member", "HM", "y", ""],
  ["stakeholder", "XX", "N", ""],
])("the tabs and pictures of a %s with role %s and admin flag %s", (audience, role, adminFlag, expected) => {
  const tabs = getTabNameForSlider(role, adminFlag, audience);
  expect(tabs.map((tab) => `${tab} ${getImagesByTabName(tab, role, audience).length}`).join(", ")).toBe(
    expected,
  );
});

test("the package holds the listed pictures and no others, unlike within a list and under 8 MB with the manual", () => {
  const root = "client/public";
  const read = (path: string) => readFileSync(join(root, path), "latin1");
  const lists = Object.values(screenshotLists).flatMap((set) => Object.values(set));
  // The team lead lists stand in both audiences' sets, so their paths occur twice before the Set
  // removes repeats.
  const listed = [...new Set(lists.flat().map(({ path }) => path))];
  const present = readdirSync(join(root, "img/user_guide"), { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map(({ parentPath, name }) => relative(root, join(parentPath, name)));
  expect(present.sort()).toEqual(listed.sort());
  // Compares contents, not names: a picture copied under a second name within one list makes the
  // Set smaller than the list.
  for (const list of lists) expect(new Set(list.map(({ path }) => read(path))).size).toBe(list.length);
  expect([...listed, manualPath].reduce((bytes, path) => bytes + read(path).length, 0)).toBeLessThan(8e6);
});
