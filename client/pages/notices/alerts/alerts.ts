import type { ListedAlert } from "../../../../contract/notices";
import { text } from "../../../common/labels";

export const root = "restHolidayNoticeWsUrl";

/** The session language's way to write a day. Values stay MM/DD/YYYY: only what is shown takes this form. */
export function dayFormat() {
  const format = text("holiday_datepicker_placeholder", "mm/dd/yyyy").toUpperCase();
  return ["YYYY", "MM", "DD"].every((part) => format.includes(part)) ? format : "MM/DD/YYYY";
}

type Searched = Pick<ListedAlert, "holidayStartDate" | "holidayEndDate" | "projectName" | "message">;

/** Every key must stand as a whole word in one of the row's texts, or anywhere in its message. */
export function matcher(row: Searched, keys: string[]): boolean {
  const texts = [row.holidayStartDate, row.holidayEndDate, row.projectName];
  return keys
    .map((key) => key.trim().toLowerCase())
    .every((key) => {
      const word = new RegExp(`\\b${key.replace(/[.*+?^${}()|[\]\\]/g, "\\$&")}\\b`, "i");
      return row.message.toLowerCase().includes(key) || texts.some((field) => word.test(field));
    });
}
