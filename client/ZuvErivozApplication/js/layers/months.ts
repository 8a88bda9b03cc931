const monthNames = ["Jan", "Feb", "Mar", "Apr", "May", "Jun", "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"];

/** One month apart from a day in UTC, and a last one at the end of today, so that the latest posts can be reached. */
export function monthlyStops(start: string, now = new Date()): number[] {
  const end = new Date(now).setUTCHours(23, 59, 59, 999);
  const stops: number[] = [];
  for (const day = new Date(start); day.getTime() < end; day.setUTCMonth(day.getUTCMonth() + 1))
    stops.push(day.getTime());
  return [...stops, end];
}

const day = 86_400_000;

/**
 * The stops from the month of the earliest of these times on; those of a year at least, so that there is something to
 * choose. The times may be local ones, up to a day away from UTC.
 */
export function stopsSince(stops: number[], times: number[]): number[] {
  const first = times.reduce((earliest, time) => Math.min(earliest, time), (stops.at(-1) ?? 0) - 365 * day);
  return stops.slice(
    Math.max(
      0,
      stops.findLastIndex((stop) => stop <= first - day),
    ),
  );
}

/** As "Jan 2014". In the device's time zone the first of a month could fall into the one before. */
export function monthLabel(stop: number): string {
  const day = new Date(stop);
  return `${monthNames[day.getUTCMonth()]} ${day.getUTCFullYear()}`;
}

/** Odd stops carry labels: all of them, or as many as there is room for, and then whole years apart. */
export function labelledStops(count: number, room: number): number[] {
  const step = [2, 4, 6, 12, 24, 36, 48].find((months) => count / months <= room) ?? 60;
  return Array.from({ length: Math.ceil((count - 1) / step) }, (_, i) => 1 + i * step);
}
