/** A day typed as MM/DD/YYYY (leading zeros optional) or YYYY-MM-DD, as YYYY-MM-DD; nothing where no such day exists. */
export function parseDay(typed: string): string | undefined {
  const day = typed
    .trim()
    .replace(/\b(\d)\//g, "0$1/")
    .replace(/^(\d\d)\/(\d\d)\/(\d{4})$/, "$3-$1-$2");
  if (!/^[1-9]\d{3}-\d\d-\d\d$/.test(day)) return undefined;
  const date = new Date(day);
  return !Number.isNaN(date.getTime()) && date.toISOString().startsWith(day) ? day : undefined;
}

/** YYYY-MM-DD as MM/DD/YYYY, which pages turn into what their reader is used to. */
export const sentDay = (day: string) => day.replace(/^(\d{4})-(\d\d)-(\d\d)$/, "$2/$3/$1");

/** As YYYY-MM-DD, which is how Swedes write a day. */
export const todayIn = (timeZone: string) => new Date().toLocaleDateString("sv-SE", { timeZone });

export const utcDay = (moment: Date) => moment.toISOString().slice(0, 10);

export const daysAgo = (days: number) => new Date(Date.now() - days * 24 * 3600_000);
