let last = 0;

/** With the time, to the second: the phone would write over an earlier file of the same name. */
export function uniqueName(name: string, now = Date.now()): string {
  last = Math.max(now, last + 1000);
  const time = new Date(last);
  const two = (part: number) => String(part).padStart(2, "0");
  const day = [time.getFullYear(), two(time.getMonth() + 1), two(time.getDate())].join("-");
  const clock = [time.getHours(), time.getMinutes(), time.getSeconds()].map(two).join(".");
  const [, stem, ending = ""] = /^(.+?)(\.\w+)?$/s.exec(name) ?? [];
  // Phones allow none of these signs in a name.
  return `${stem} ${day} ${clock}${ending}`.replace(/[\\/:*?"<>|\p{Cc}]/gu, "_");
}
