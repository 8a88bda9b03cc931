import { paragraphsOf, type WidthOf, wrap } from "../../../../contract/pdf/wrap";
import type { ConversationEntry } from "../../../parts/conversation";
import type { RecordedResponse } from "../case/use-case";
import type { Status, WorklistRow } from "../statuses";
import { type CaseWords, caseWords } from "./case-words";
import { foot, type Mark, Paper } from "./paper";
import { addTable } from "./table";
import { fromRight, startsFromRight } from "./type";

type Optional = "categoryType" | "projectName";

/** One case as its detail shows it: what a manager prints or saves. */
export interface CaseData {
  tab: Status;
  /** The heading of the detail without the number, such as "Incident Report". It names the file too. */
  heading: string;
  /** Without a category type or a project, their lines are left out. */
  concern: Omit<WorklistRow, Optional> & Partial<Pick<WorklistRow, Optional>>;
  conversation: ConversationEntry[];
  /** Left out of the document of a new case without any. */
  responses: RecordedResponse[];
}

const ink = "#292d28";
const captionInk = "#948e8f";
const lineHeight = 11.5;

interface Sheet {
  paper: Paper;
  words: CaseWords;
  lines(text: string, size: number, width: number): string[];
  widthOf: WidthOf;
  /** A picture that could not be loaded is missing here. */
  pictures: ReadonlySet<string>;
}

const pictureAddress = (address?: string | null) => (address && !/pdf$/i.test(address) ? address : "");

/** Addresses of the pictures that a case's document shows. */
export function picturesOf({ concern, conversation }: CaseData): string[] {
  const addresses = [concern.incidentImageName, ...conversation.map((entry) => entry.attachment)];
  return [...new Set(addresses.map(pictureAddress).filter(Boolean))];
}

export const titleOf = ({ heading, concern }: CaseData) => `${heading} (#${concern.voxtrelId})`;

function addLines({ paper }: Sheet, lines: string[], x: number, size: number, color: string, step: number) {
  for (const text of lines) {
    paper.advance(step);
    paper.add({ kind: "text", x, y: paper.y, text, size, color });
  }
}

function fieldsOf(concern: CaseData["concern"], words: CaseWords): [string, string | undefined][] {
  return [
    [words.reporter, concern.studentFullName],
    [words.categoryType, concern.categoryType && words[concern.categoryType]],
    [words.category, concern.categoryName],
    [words.date, concern.actualCreatedDate],
    [words.location, concern.incidentLocationName],
    [words.project, concern.projectName],
    [words.escalated, concern.escalatedOn || undefined],
  ];
}

/** One caption and its value. Gives how much lower the next line stands. */
function addField({ paper, lines }: Sheet, y: number, caption: string, value: string): number {
  const captions = lines(caption, 9, 95);
  const values = lines(value, 10, 400);
  for (const [i, text] of captions.entries())
    paper.add({ kind: "text", x: 40, y: y + i * lineHeight, text, size: 9, color: captionInk });
  for (const [i, text] of values.entries())
    paper.add({ kind: "text", x: 160, y: y + i * lineHeight, text, size: 10, color: ink });
  return 20 + (Math.max(captions.length, values.length) - 1) * lineHeight;
}

/** Gives the height of the attachment's line: a picture needs more. */
function addAttachment(sheet: Sheet, y: number, address?: string | null): number {
  const { paper, words, pictures } = sheet;
  const picture = pictureAddress(address);
  if (!pictures.has(picture)) {
    const otherwise = address ? "PDF" : words.none;
    return addField(sheet, y, words.attachment, picture ? words.pictureMissing : otherwise);
  }
  addField(sheet, y, words.attachment, "");
  paper.add({ kind: "picture", x: 160, y, side: 60, address: picture });
  return 80;
}

function addReport(sheet: Sheet, data: CaseData) {
  const { paper, words, lines } = sheet;
  paper.add({ kind: "text", x: 40, y: 30, text: titleOf(data), size: 11, color: "#000000" });
  paper.add({ kind: "line", x: 30, y: 45, toX: 500, toY: 45, color: "#d2d2d2", width: 0.57 });
  let y = 70;
  for (const [caption, value] of fieldsOf(data.concern, words))
    if (value !== undefined) y += addField(sheet, y, caption, value);
  const attachmentHeight = addAttachment(sheet, y, data.concern.incidentImageName);
  y += attachmentHeight;
  paper.add({ kind: "text", x: 40, y, text: words.description, size: 9, color: captionInk });
  paper.add({ kind: "line", x: 140, y: 60, toX: 140, toY: y + 10, color: captionInk, width: 0.1 });
  const description = lines(data.concern.studentComment, 10, 400);
  paper.y = y - lineHeight;
  addLines(sheet, description, 160, 10, ink, lineHeight);
  // A case with fewer lines above has its conversation in the same place.
  const least = Math.max(y + 30, 220 + attachmentHeight);
  const heading = least + (description.length > 7 ? 10 * description.length : 0);
  // Where the description comes down to the heading, the heading gives way.
  paper.y = paper.pages.length > 1 || paper.y + lineHeight > heading ? paper.y + 30 : heading;
}

function addConversation(sheet: Sheet, { conversation }: CaseData) {
  const { paper, words } = sheet;
  if (paper.y + 25 >= foot) paper.turn(30);
  const { y } = paper;
  paper.add({ kind: "text", x: 40, y, text: words.conversation, size: 10, color: ink });
  paper.add({ kind: "line", x: 30, y: y + 15, toX: 500, toY: y + 15, color: captionInk, width: 0.1 });
  paper.y += 25;
  for (const entry of conversation) addEntry(sheet, entry);
}

function addEntry(sheet: Sheet, { side, author, text, attachment, date, time }: ConversationEntry) {
  const { paper, words, lines, widthOf, pictures } = sheet;
  const x = side === "responder" ? 320 : 40;
  const comment = lines(text, 10, 200).filter(Boolean);
  const picture = pictureAddress(attachment);
  if (attachment && !picture) comment.push("PDF");
  paper.y += 10;
  paper.keepTogether(15 * comment.length + (picture ? 70 : 0) + 15);
  addLines(sheet, comment, x, 10, ink, 15);
  if (pictures.has(picture)) {
    paper.advance(70);
    paper.add({ kind: "picture", x, y: paper.y - 60, side: 60, address: picture });
  } else if (picture) addLines(sheet, lines(words.pictureMissing, 10, 200), x, 10, captionInk, 15);
  // An Arabic name does not turn the date round.
  addLines(sheet, wrap(`${author}, ${date} ${words.at} ${time}`, 8, 240, widthOf), x, 8, ink, 15);
}

function addResponses({ paper, words, lines, widthOf }: Sheet, { responses }: CaseData) {
  paper.y += 30;
  const rows = responses.map(({ replyOn, replyType, replyComment, note, teacherFullName }) => [
    replyOn,
    replyType,
    note ? `${replyComment}  ( ${note} )` : replyComment,
    teacherFullName,
  ]);
  addTable(paper, [words.date, words.action, words.comments, words.by], rows, 2, {
    lines: (text, width) => lines(text, 10, width),
    widthOf: (text) => widthOf(text, 10),
  });
}

/** The pages of a case's document. Nothing is loaded here: `pictures` names those that are there. */
export function layOutCase(data: CaseData, pictures: ReadonlySet<string>, widthOf: WidthOf): Mark[][] {
  const widthFromRight: WidthOf = (text, size) => widthOf(fromRight(text), size);
  const lines: Sheet["lines"] = (text, size, width) =>
    paragraphsOf(text).flatMap((paragraph) =>
      startsFromRight(paragraph)
        ? wrap(paragraph, size, width, widthFromRight).map(fromRight)
        : wrap(paragraph, size, width, widthOf),
    );
  const sheet: Sheet = { paper: new Paper(70), words: caseWords(), lines, widthOf, pictures };
  addReport(sheet, data);
  addConversation(sheet, data);
  if (data.tab !== "New" || data.responses.length > 0) addResponses(sheet, data);
  return sheet.paper.pages;
}
