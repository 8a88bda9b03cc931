import { draftKey, forgetDraft, keepDraft, readDraft } from "../../common/typed/drafts";

interface KeptFile {
  name: string;
  wireName: string;
  isPicture: boolean;
  /** Base64. Missing where the store had no room, or the page was left before it was made. */
  content?: string;
}

/** What other keys of the store may still need. */
const reserve = " ".repeat(200_000);
const keyOf = (draft: string) => `${draft} file`;

export const readFile = (draft: string) => readDraft<KeptFile>(keyOf(draft));
/** The idempotency key of a text with its file. */
export const sendingKey = (draft: string) => draftKey(draft, keyOf(draft));
export const forgetFile = (draft: string) => forgetDraft(keyOf(draft));

/** Keeps the file of a draft, which ends with the tab as its text does. */
export function keepFile(draft: string, { content, ...file }: KeptFile) {
  keepDraft(keyOf(draft), file);
  if (content === undefined) return;
  try {
    keepDraft(keyOf(draft), { ...file, content, reserve });
    keepDraft(keyOf(draft), { ...file, content });
  } catch (error) {
    // Its name stays, so that the person is told.
    console.log(error);
  }
}
