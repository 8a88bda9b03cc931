/*
 * Lays out small made-up cases and checks where their texts and pictures land, without loading a
 * font or writing a PDF. A change is merged into the basic case, layOutCase turns the result into
 * pages of marks, and the marks are searched by text or kind. The expected places are exact sums
 * of the layout's steps: fields start at 70 and take 20 points a line, so a changed step moves
 * many numbers here. One test also runs entries through shownEntries, which needs the user in the
 * session first.
 */
import { describe, expect, test } from "vitest";
import { session } from "../../../common/stores";
import type { ConversationEntry } from "../../../parts/conversation";
import { noteOf, shownEntries } from "../case/case-record";
import type { Entry, Response } from "../case/case-requests";
import { type CaseData, layOutCase, picturesOf } from "./case-layout";
import { caseWords } from "./case-words";
import { type Mark, pageSize } from "./paper";
import { fromRight } from "./type";

/**
 * Every character is half as wide as its size, so line breaks can be worked out by hand: at size
 * 10 a letter takes 5 points, and a description line of 400 points holds 80 letters.
 */
const widthOf = (text: string, size: number) => text.length * size * 0.5;
const words = caseWords();

/**
 * The empty object cast to the type stands for the columns that the layout does not read. The six
 * fields filled here take 120 points, which puts the attachment at 190 and the description at 210.
 */
const data: CaseData = {
  tab: "New",
  heading: "Incident Report",
  concern: {
    ...({} as CaseData["concern"]),
    voxtrelId: 123,
    studentFullName: "Anonymous",
    categoryType: "Negative",
    categoryName: "Bullying",
    actualCreatedDate: "12/26/2025",
    incidentLocationName: "Main hall",
    projectName: "Norvale School",
    studentComment: "It happened again.",
  },
  conversation: [],
  responses: [],
};
const manager: ConversationEntry = {
  id: 1,
  side: "responder",
  author: "YOU",
  text: "Who?",
  date: "12/26",
  time: "9:00",
};
const reporter: ConversationEntry = {
  ...manager,
  id: 2,
  side: "reporter",
  author: "Anonymous",
  text: "Two.",
};
const response = {
  ...({} as Response),
  replyOn: "12/27",
  replyType: "Talk",
  replyComment: "Done",
  teacherFullName: "M. Holt",
  note: "",
};

/**
 * The merge is shallow: a change that brings a concern replaces all of it, so callers spread
 * data.concern into theirs.
 */
const layOut = (change: Partial<CaseData>, pictures: string[] = []) =>
  layOutCase({ ...data, ...change }, new Set(pictures), widthOf);
const textsOf = (page: Mark[] = []) => page.filter((mark) => mark.kind === "text");
const placeOf = (pages: Mark[][], text: string) => {
  // A text that is nowhere gives -1, no page at that index and so an empty list: the result is
  // undefined, which some tests expect.
  const page = pages.findIndex((marks) => textsOf(marks).some((mark) => mark.text === text));
  const mark = textsOf(pages[page]).find((found) => found.text === text);
  return mark && { page, x: mark.x, y: mark.y };
};
/**
 * Without an attachment name the address is empty, and the layout prints "None" in its place.
 */
const withReport = (studentComment: string, incidentImageName = "") => ({
  concern: { ...data.concern, studentComment, incidentImageName },
});

test("a case without category type and project has fewer lines, and its conversation in the same place", () => {
  // Taking both keys out leaves their values undefined, and such fields are skipped. Four fields
  // remain: 70 + 80 puts the attachment at 150 and the description at 170. The conversation would
  // come at 200, but the least place, 220 + 20, holds it at 240.
  const { categoryType: _, projectName: __, ...concern } = data.concern;
  const pages = layOut({ concern });
  expect(placeOf(pages, words.description)?.y).toBe(170);
  expect(placeOf(pages, words.conversation)?.y).toBe(240);
  expect(placeOf(pages, words.project)).toBeUndefined();
});

test("an escalated case says so, with the day", () => {
  const day = "12/27/2025";
  const pages = layOut({ concern: { ...data.concern, escalatedOn: day } });
  expect(placeOf(pages, day)?.y).toBe(placeOf(pages, words.escalated)?.y);
  // An empty day counts as not escalated, so the caption is left out as well.
  expect(placeOf(layOut({ concern: { ...data.concern, escalatedOn: "" } }), words.escalated)).toBeUndefined();
});

test("a document is named as what it is", () => {
  expect(placeOf(layOut(withReport("one", "/a.pdf")), "PDF")).toEqual({ page: 0, x: 160, y: 190 });
  expect(placeOf(layOut({}), words.none)).toEqual({ page: 0, x: 160, y: 190 });
});

test.each([
  ["a short report", "one", "", 210, 240],
  ["a report with a picture", "one", "/a.jpeg", 270, 300],
  ["a report with a document", "one", "/a.pdf", 210, 240],
  ["eight lines and a picture", Array(8).fill("line").join("\n"), "/a.jpeg", 270, 380],
  ["six lines, which reach down to the heading", Array(6).fill("line").join("\n"), "", 210, 297.5],
])(
  "%s: the description and the conversation stand in their places",
  (_, report, attachment, first, second) => {
    // Only the JPEG counts as loaded. It takes 80 points instead of 20, so the description moves
    // from 210 to 270. Eight lines add 10 each to the heading's 300, which gives 380. Six lines
    // without a picture end at 267.5, too close to a heading at 240, so it goes 30 below them, to
    // 297.5.
    const pages = layOut(withReport(report, attachment), ["/a.jpeg"]);
    expect(placeOf(pages, words.description)).toEqual({ page: 0, x: 40, y: first });
    expect(placeOf(pages, words.conversation)).toEqual({ page: 0, x: 40, y: second });
  },
);

/**
 * The words are numbered so that a lost, doubled or swapped one breaks the comparison with the
 * original text.
 */
const sentence = (count: number) => Array.from({ length: count }, (_, i) => `word${i}`).join(" ");

// Each case overflows something: a page, a column or a caption's line. The 9000 letters without a
// space need at least 113 lines of 80, about 1300 points on a page of 842, so a word must be cut
// too. Entry lengths of (i * 13) % 70 include 0, an entry without any text.
test.each<[string, Partial<CaseData>]>([
  ["a report of several pages", withReport(sentence(3000))],
  ["an entry longer than a page", { conversation: [{ ...reporter, text: sentence(900) }] }],
  ["a word longer than a page", withReport("x".repeat(9000))],
  ["long names", { concern: { ...data.concern, categoryName: sentence(40), projectName: "x".repeat(200) } }],
  [
    "a response longer than a page",
    { tab: "Closed", responses: [{ ...response, teacherFullName: "", replyComment: sentence(2500) }] },
  ],
  [
    "many entries and responses",
    {
      tab: "Junk",
      conversation: Array.from({ length: 90 }, (_, i) => ({
        ...(i % 2 ? manager : reporter),
        attachment: i % 4 ? "" : "/a.jpeg",
        text: sentence((i * 13) % 70),
      })),
      responses: Array.from({ length: 20 }, (_, i) => ({ ...response, replyComment: sentence(i * 20) })),
    },
  ],
])("%s: every word is on the paper", (_, change) => {
  const pages = layOut(change, ["/a.jpeg"]);
  for (const mark of pages.flat()) {
    // A text stands on its y and is given no height, while a picture reaches 60 points down from
    // it. Of lines and boxes only the starting corner is checked.
    const [width, height] =
      mark.kind === "text" ? [widthOf(mark.text, mark.size), 0] : mark.kind === "picture" ? [60, 60] : [0, 0];
    expect(mark.x + width).toBeLessThanOrEqual(pageSize.width);
    expect(mark.y).toBeGreaterThan(10);
    expect(mark.y + height).toBeLessThan(pageSize.height - 9);
  }
  // Captions and headings can fall between two pieces of a long text, so they are taken out before
  // the pieces are joined.
  const heads = Object.values(words);
  const printed = textsOf(pages.flat())
    .map((mark) => mark.text)
    .filter((text) => !heads.includes(text))
    .join("");
  const { concern, conversation = [], responses = [] } = { ...data, ...change };
  const comments = [
    ...conversation.map((entry) => entry.text),
    ...responses.map(({ replyComment }) => replyComment),
  ];
  // Wrapping drops spaces at line ends, so both sides are compared without any.
  for (const text of [concern.studentComment, concern.categoryName, concern.projectName ?? "", ...comments])
    expect(printed.replaceAll(" ", "").includes(text.replaceAll(" ", ""))).toBe(true);
});

// Emoji, brackets and digits, Arabic ones included, are no letters and decide nothing: "٣ from
// محمد" runs from the left because of its "f".
test.each([
  ["😡 המנהל David", true],
  ["(12) قال", true],
  ["٣ from محمد", false],
])("%s: the first letter decides for all lines of a paragraph", (start, isFromRight) => {
  // A line counts as set from the right when taking off its first and last character and applying
  // fromRight again gives the same line. Lines without a numbered word are dropped.
  const lines = textsOf(layOut(withReport(`${start} ${sentence(30)}`)).flat()).flatMap(({ text }) =>
    text.includes("word") ? text === fromRight(text.slice(1, -1)) : [],
  );
  // With a single line the test would say nothing about the lines after the first, which may hold
  // Latin words only.
  expect(lines.length).toBeGreaterThan(1);
  expect(new Set(lines)).toEqual(new Set([isFromRight]));
});

describe("the conversation", () => {
  test("an entry that does not fit stays together with its date on the next page", () => {
    const conversation = Array.from({ length: 14 }, (_, i) => ({
      ...reporter,
      text: `first${i}\nlast${i}`,
      date: `day${i}`,
    }));
    // Entries start at 265 and take 55 points each: a gap of 10, two lines and the date at 15. Ten
    // of them end at 815; the eleventh would reach 870, below the foot at 831.89, so it moves to
    // the second page whole.
    const pages = layOut({ conversation });
    expect(pages).toHaveLength(2);
    for (const i of conversation.keys()) {
      const first = placeOf(pages, `first${i}`);
      const date = placeOf(pages, `Anonymous, day${i} at 9:00`);
      // The date stands two steps of 15 below the first line. If both texts were missing, the 30
      // would still make the comparison fail.
      expect([date?.page, date?.y]).toEqual([first?.page, (first?.y ?? 0) + 30]);
    }
  });

  test("signs only own entries with YOU, shows files without a text, and leaves out the report itself", () => {
    // The user is set before the entries are made, because the entry by this name is the one
    // expected to be signed YOU.
    session.write("USERINFO", { userName: "M. Holt", userTypeCode: "HM" });
    const entryOf = (responseBy: string, replyComment: string, more: Partial<Entry> = {}) =>
      ({
        responseBy,
        replyComment,
        replyOn: "12/26",
        replyTime: "9:00",
        userName: "Anonymous",
        ...more,
      }) as Entry;
    const byManager = (name: string) => ({ userName: name, responderName: name });
    const conversation = shownEntries([
      entryOf("I", "the report", { id: 0 }),
      entryOf("I", "", { replyImage: "/alone.jpeg" }),
      entryOf("S", "", { replyImage: "/alone.pdf" }),
      entryOf("R", "When?", byManager("J. Petrov")),
      entryOf("X", "nobody"),
      entryOf("T", "Who?", byManager("M. Holt")),
      entryOf("I", "Two."),
    ]);
    const [page] = layOut({ conversation });
    // The conversation's heading stands at 240 and the first entry at 290, so this limit keeps
    // just the entries.
    const shown = textsOf(page).filter((mark) => mark.y > 255);
    expect(shown.map(({ x, text }) => [x, text])).toEqual([
      [40, "This picture could not be loaded."],
      [40, "Anonymous, 12/26 at 9:00"],
      [40, "PDF"],
      [40, "Anonymous, 12/26 at 9:00"],
      [320, "When?"],
      [320, "J. Petrov, 12/26 at 9:00"],
      [320, "Who?"],
      [320, "YOU, 12/26 at 9:00"],
      [40, "Two."],
      [40, "Anonymous, 12/26 at 9:00"],
    ]);
  });
});

test("a picture that is gone says so in its place, and the others are there", () => {
  const change = {
    ...withReport("one", "/gone.jpeg"),
    conversation: [
      { ...reporter, attachment: "/here.jpeg" },
      { ...reporter, attachment: "/gone-too.jpeg" },
      { ...reporter, attachment: "/document.pdf" },
    ],
  };
  // The report's picture comes first, then those of the conversation in order; the PDF is not
  // asked for.
  expect(picturesOf({ ...data, ...change })).toEqual(["/gone.jpeg", "/here.jpeg", "/gone-too.jpeg"]);
  const [page = []] = layOut(change, ["/here.jpeg"]);
  expect(page.filter((mark) => mark.kind === "picture").map((mark) => mark.address)).toEqual(["/here.jpeg"]);
  const missing = textsOf(page).filter((mark) => mark.text === words.pictureMissing);
  // The two notices stand where their pictures would: 160 is the value column of the report, 40
  // the reporter's side of the conversation.
  expect(missing.map((mark) => mark.x)).toEqual([160, 40]);
});

test("a response carries its note, and a new case without any has no table", () => {
  const edited = { ...response, id: 1, replyUpdateOn: "12/28", replyUpdateBy: "J. Petrov" };
  expect(noteOf("Closed", { ...response, id: 1 })).toBe("The case is closed");
  expect(noteOf("Pending", { ...response, id: 1 })).toBe("");
  expect(noteOf("Closed", edited)).toBe("last edited on 12/28 By J. Petrov. The case is closed");
  // Gives whole texts, so toContain needs a mark that equals the expected one, not one that merely
  // includes it.
  const textsWith = (tab: CaseData["tab"], responses: CaseData["responses"]) =>
    textsOf(layOut({ tab, responses }).flat()).map((mark) => mark.text);
  expect(textsWith("New", [{ ...response, note: "edited" }])).toContain("Done  ( edited )");
  expect(textsWith("New", [])).not.toContain(words.comments);
  // Outside the New tab the table is drawn even without a response, with its headings alone.
  expect(textsWith("Junk", [])).toContain(words.comments);
});
