/** All days here are texts of the form YYYY-MM-DD, which sort as they follow each other. */
export const monthOf = (day: string) => `${day.slice(0, 7)}-01`;

function shifted(day: string, shift: (date: Date) => void) {
  const date = new Date(day);
  shift(date);
  // A year of five digits would no longer sort.
  return date.getUTCFullYear() > 9999 ? "9999-12-31" : date.toISOString().slice(0, 10);
}

export const addDays = (day: string, days: number) =>
  shifted(day, (date) => date.setUTCDate(date.getUTCDate() + days));

/** The first of the month that lies so many months from this day's. */
export const addMonths = (day: string, months: number) =>
  shifted(monthOf(day), (date) => date.setUTCMonth(date.getUTCMonth() + months));

/** The twelve months up to today. In January, when people look back, it is the year that has ended. */
export const yearInReview = (today: string): [from: string, to: string] =>
  today.slice(5, 7) === "01"
    ? [addMonths(today, -12), addDays(monthOf(today), -1)]
    : [addMonths(today, -11), today];

const monthNumber = (day: string) => Number(day.slice(0, 4)) * 12 + Number(day.slice(5, 7));
/** Both ends included. */
export const monthsBetween = (first: string, last: string) => monthNumber(last) - monthNumber(first) + 1;

export const earlier = (a: string, b: string) => (a < b ? a : b);
export const later = (a: string, b: string) => (a > b ? a : b);
