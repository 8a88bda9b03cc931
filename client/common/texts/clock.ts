/** "1:15 PM" is 13:15. Those without AM or PM stay. */
export function convertTo24Hour(time: string): string {
  const [, hours, rest] = /^0?(\d+)(:\d+ )(?=[AP]M)/.exec(time) ?? [];
  if (!hours || !rest) return time;
  const hour = (Number(hours) % 12) + (time.includes("PM") ? 12 : 0);
  return String(hour).padStart(2, "0") + rest;
}
