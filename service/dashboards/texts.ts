/*
 * Gives reports and charts their wording in one language. The table pairs a name used in code with
 * a label key and an English text; wordsIn reads only those keys from the language's label set and
 * puts the English where a label is absent. The result has every name, so callers need no fallback
 * of their own.
 */
import { sql } from "drizzle-orm";
import type { Db } from "../core/database";
import { readLabelSet } from "../reference/languages";
import { labelSet } from "../tables/languages";

/** The screen texts that head reports, rows and columns, with their keys. */
const texts = {
  total: ["chart_total", "Total"],
  share: ["chart_share", "Share"],
  day: ["chart_day", "Day"],
  month: ["chart_month", "Month"],
  year: ["chart_year", "Year"],
  word: ["chart_word", "Word"],
  received: ["chart_received", "Received"],
  closedByNow: ["chart_closedByNow", "Closed by now"],
  accounts: ["chart_accounts", "Users"],
  all: ["default_all", "All"],
  data: ["chart_data", "Data"],
  selection: ["chart_selection", "Selection"],
  countedBy: ["chart_countedBy", "Counted by"],
  from: ["default_pinput1", "From Date"],
  to: ["default_pinput2", "To Date"],
  project: ["default_project", "Company"],
  ofCompanies: ["chart_ofCompanies", "({count} of {all} companies)"],
  category: ["default_category", "Category"],
  type: ["categoryType", "Category Type"],
  location: ["inbox_location", "Location"],
  status: ["default_status", "Status"],
  Positive: ["default_positive", "Positive"],
  Negative: ["default_negative", "Negative"],
  New: ["default_new", "New"],
  Pending: ["default_pending", "Pending"],
  Closed: ["default_closed", "Closed"],
  Junk: ["default_junk", "Junk"],
  noRecords: ["default_norecordsfount", "No Records Found"],
  reporter: ["inbox_reporter", "Speaker"],
  comment: ["default_commnent", "Comment"],
  number: ["report_number", "No."],
  date: ["report_date", "Date"],
  method: ["report_method", "Payment Method"],
  payments: ["report_payments", "Payments"],
  amount: ["report_amount", "Amount"],
  statistics: ["report_statistics", "Statistics"],
  records: ["report_records", "Records"],
  byMonth: ["report_byMonth", "Concerns by Month"],
  byLocation: ["report_byLocation", "Concerns by Location"],
  list: ["report_list", "List of Concerns"],
  byMethod: ["report_byMethod", "Payments by Method"],
  dailyCash: ["report_dailyCash", "Daily Cash Report"],
  yearInReview: ["report_year", "The Year in Review"],
  open: ["report_open", "Open Concerns"],
  languageTag: ["lang_meta", "en"],
} as const;
/**
 * Follows the table: a line added there becomes a required name here, and wordsIn fills it without
 * further change.
 */
export type Words = Record<keyof typeof texts, string>;

/**
 * Placeholders come back unfilled: the English ofCompanies still holds {count} and {all}.
 */
export async function wordsIn(db: Db, languageId: number): Promise<Words> {
  const keys = Object.values(texts).map(([key]) => key);
  // One pass over the set: each "->>" would unpack all of it again.
  const wanted = sql<Record<
    string,
    string
  > | null>`(select jsonb_object_agg(key, value) from jsonb_each(${labelSet.labels}) where key in ${keys})`;
  // The aggregate is null when the set holds none of the keys, hence the "?." below.
  const labels = await readLabelSet(db, languageId, wanted);
  // For noRecords the label under "default_norecordsfount" is taken, or else "No Records Found".
  // Only null or undefined falls back; a label stored as an empty text is kept.
  const words = Object.entries(texts).map(([name, [key, english]]) => [name, labels?.[key] ?? english]);
  return Object.fromEntries(words);
}
