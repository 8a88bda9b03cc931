import { getTimeZones, rawTimeZones } from "@vvo/tzdb";

/** Stored countries are ISO codes; pages know them by a number made from the two letters. */
export const countryIdOf = (code: string | null) =>
  code ? (code.charCodeAt(0) - 65) * 26 + code.charCodeAt(1) - 64 : 0;

export const countries = [...new Map(rawTimeZones.map((zone) => [zone.countryCode, zone.countryName]))]
  .filter(([code]) => code)
  .map(([code, countryName]) => ({ code, countryId: countryIdOf(code), countryName }))
  .sort((a, b) => a.countryName.localeCompare(b.countryName, "en"));

function offsetText(minutes: number) {
  const digits = (value: number) => String(value).padStart(2, "0");
  return `${minutes < 0 ? "-" : "+"}${digits(Math.floor(Math.abs(minutes) / 60))}:${digits(Math.abs(minutes) % 60)}`;
}

let zones: { timeZoneId: string; timeZoneName: string; timeZoneOffset: string }[] | undefined;

/** The zones that this runtime can compute with, by name, with their offset outside summer time. */
export function timeZones() {
  zones ??= [...getTimeZones(), { name: "UTC", rawOffsetInMinutes: 0 }]
    .map(({ name, rawOffsetInMinutes }) => ({
      timeZoneId: name,
      timeZoneName: name,
      timeZoneOffset: offsetText(rawOffsetInMinutes),
    }))
    .sort((a, b) => a.timeZoneName.localeCompare(b.timeZoneName, "en"));
  return zones;
}
