import { foldWords } from "../../../../contract/fold-words";
import type { ListedAlert } from "../../../../contract/notices";

export const root = "restHolidayNoticeWsUrl";

type Searched = Pick<ListedAlert, "holidayStartDate" | "holidayEndDate" | "projectName" | "message">;

/** Every key must stand as a whole word in one of the row's texts, or anywhere in its message. */
export function matcher(row: Searched, keys: string[]): boolean {
  const texts = [row.holidayStartDate, row.holidayEndDate, row.projectName].map(foldWords);
  return keys
    .map((key) => foldWords(key).trim())
    .every((key) => {
      const word = new RegExp(`\\b${key.replace(/[.*+?^${}()|[\]\\]/g, "\\$&")}\\b`, "i");
      return foldWords(row.message).includes(key) || texts.some((field) => word.test(field));
    });
}
