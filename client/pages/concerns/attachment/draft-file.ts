import { draftKey, forgetDraft, readDraft, writeDraft } from "../../../common/typed/drafts";

interface DraftFile {
  name: string;
  wireName: string;
  isPicture: boolean;
  /** Base64. Missing where the store had no room, or the page was left before it was made. */
  content?: string;
}

/** What other keys of the store may still need. */
const reserve = " ".repeat(200_000);
const keyOf = (draft: string) => `${draft} file`;

export const readFile = (draft: string) => readDraft<DraftFile>(keyOf(draft));
/** The idempotency key of a text with its file. */
export const sendingKey = (draft: string) => draftKey(draft, keyOf(draft));
export const forgetFile = (draft: string) => forgetDraft(keyOf(draft));

/** The file ends with the tab, as the text of its draft does. */
export function storeFile(draft: string, { content, ...file }: DraftFile) {
  writeDraft(keyOf(draft), file);
  if (content === undefined) return;
  try {
    writeDraft(keyOf(draft), { ...file, content, reserve });
    writeDraft(keyOf(draft), { ...file, content });
  } catch (error) {
    // Its name stays, so that the person is told.
    console.log(error);
  }
}
