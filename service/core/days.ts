/** A day typed as MM/DD/YYYY or YYYY-MM-DD, as YYYY-MM-DD; nothing where no such day exists. */
export function parseDay(typed: string): string | undefined {
  const day = typed.trim().replace(/^(\d\d)\/(\d\d)\/(\d{4})$/, "$3-$1-$2");
  if (!/^[1-9]\d{3}-\d\d-\d\d$/.test(day)) return undefined;
  const date = new Date(day);
  return !Number.isNaN(date.getTime()) && date.toISOString().startsWith(day) ? day : undefined;
}

/** YYYY-MM-DD as MM/DD/YYYY. */
export const shownDay = (day: string) => day.replace(/^(\d{4})-(\d\d)-(\d\d)$/, "$2/$3/$1");

/** The present day in a time zone, as YYYY-MM-DD. */
export const todayIn = (timeZone: string) => new Date().toLocaleDateString("sv-SE", { timeZone });
