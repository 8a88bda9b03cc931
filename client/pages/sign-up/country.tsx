import { NativeSelect } from "@mantine/core";
import { countries, type TCountryCode } from "countries-list";
import { memo } from "react";
import { countryName } from "./country-name";
import { say } from "./texts";

/** The service knows these two by name, and all others by their two letters. */
const names: Record<string, string> = { IN: "India", US: "USA" };
const nameOf = (isoCode: string) => names[isoCode] ?? isoCode;

export const browserZone = () => Intl.DateTimeFormat().resolvedOptions().timeZone;

function hasZone(isoCode: string, zone: string) {
  const region = new Intl.Locale("und", { region: isoCode }) as Intl.Locale & {
    timeZones?: string[];
    getTimeZones?(): string[];
  };
  return (region.getTimeZones?.() ?? region.timeZones)?.includes(zone);
}

/** Where the browser's clock says that it is, or else the country of its language. */
export function homeCountry(zone = browserZone(), language = navigator.language): string {
  const isoCodes = Object.keys(countries);
  const found = isoCodes.find((code) => hasZone(code, zone)) ?? new Intl.Locale(language).maximize().region;
  return nameOf(found && isoCodes.includes(found) ? found : "IN");
}

interface Props {
  value: string;
  /** The 250 names are looked up and sorted again only when this changes. */
  language: string;
  onChange(country: string): void;
}

export const CountryField = memo(({ value, language, onChange }: Props) => (
  <NativeSelect
    id="txtCountryName"
    label={say("location")}
    required
    size="md"
    data={Object.entries(countries)
      .map(([code, { name }]) => ({
        value: nameOf(code),
        label: countryName(code as TCountryCode, names[code] ?? name),
      }))
      .sort((a, b) => a.label.localeCompare(b.label, language))}
    value={value}
    onChange={(event) => onChange(event.currentTarget.value)}
  />
));
