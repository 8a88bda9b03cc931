/*
 * Offers the dial codes of all countries, with the United Kingdom and the USA on top and the
 * others sorted by their names in the page's language. The value is the bare code, so the list
 * itself remembers which country was picked.
 */
import { NativeSelect } from "@mantine/core";
import { countries } from "countries-list";
import { memo } from "react";
import { text } from "../../common/texts/labels";
import { countryName } from "./country-name";

/**
 * Gives one entry per code, so a country may appear several times: "DO" with [1809, 1829] gives
 * the keys "DO1809" and "DO1829". The country in the key keeps "US1" and "CA1" apart.
 */
const entriesOf = (isoCode: string, english: string, dialCodes: number[]) =>
  dialCodes.map((code) => ({
    key: isoCode + code,
    code,
    label: `${countryName(isoCode, english)} (+${code})`,
  }));

/**
 * GB and US are left out here because they already stand above this group. Sorting comes after the
 * names are translated, as the order depends on them.
 */
const otherCountries = (language: string) =>
  Object.entries(countries)
    .filter(([isoCode]) => isoCode !== "GB" && isoCode !== "US")
    .flatMap(([isoCode, { name, phone }]) => entriesOf(isoCode, name, phone))
    .sort((a, b) => a.label.localeCompare(b.label, language));

const options = (entries: ReturnType<typeof entriesOf>) =>
  entries.map(({ key, code, label }) => (
    <option key={key} value={code}>
      {label}
    </option>
  ));

interface Props {
  /**
   * Read when the field is first drawn; a later change does not move the selection.
   */
  start: string;
  /** The 250 names are looked up and sorted again only when this changes. */
  language: string;
  /**
   * Gets the code alone, so the receiver cannot tell countries that share one apart.
   */
  onChange(code: string): void;
}

/** Uncontrolled, because countries share codes: by its value alone, Canada would jump to the USA. */
export const DialCode = memo(({ start, language, onChange }: Props) => (
  <NativeSelect
    id="selCountry"
    aria-label={text("credentials_country", "Country")}
    size="md"
    defaultValue={start}
    onChange={(event) => onChange(event.currentTarget.value)}
  >
    {options([...entriesOf("GB", "UK", [44]), ...entriesOf("US", "USA", [1])])}
    <optgroup label={text("signUp_otherCountries", "Other countries")}>
      {options(otherCountries(language))}
    </optgroup>
  </NativeSelect>
));
