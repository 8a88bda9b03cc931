import { labels, plainText } from "../../../common/texts/labels";

/** The text that the labels have for a configured title or a table's heading. */
export function chartDisplayTitle(key: string): string | undefined {
  const titles: Record<string, string> = labels().chartDisplayTitleArray ?? {};
  return Object.hasOwn(titles, key) ? plainText(String(titles[key])) : undefined;
}
