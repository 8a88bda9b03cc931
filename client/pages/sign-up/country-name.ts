/** The name in the page's language, as the browser knows it. */
export function countryName(isoCode: string, english: string): string {
  const { lang } = document.documentElement;
  if (!lang || lang.startsWith("en") || !Intl.DisplayNames) return english;
  return new Intl.DisplayNames(lang, { type: "region", fallback: "none" }).of(isoCode) ?? english;
}
