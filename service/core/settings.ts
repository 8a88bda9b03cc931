export class SettingsError extends Error {}

/** Reads a setting; an empty one counts as missing. */
export type ReadSetting = (name: string) => string | undefined;

/** Reads a setting that counts something. */
export function wholeNumber(
  optional: ReadSetting,
  name: string,
  otherwise: number,
  { min = 0, max = 1e9 }: { min?: number; max?: number } = {},
): number {
  const value = Number(optional(name) ?? otherwise);
  if (Number.isInteger(value) && value >= min && value <= max) return value;
  throw new SettingsError(`${name} must be a whole number from ${min} to ${max}, not "${optional(name)}".`);
}

export function address(name: string, value: string): string {
  const whole = exactAddress(name, value);
  return whole.endsWith("/") ? whole : `${whole}/`;
}

/** The message never quotes the address: it may hold a password or a key. */
export function exactAddress(name: string, value: string, schemes = ["https", "http"]): string {
  const url = URL.canParse(value) ? new URL(value) : undefined;
  if (url && schemes.includes(url.protocol.slice(0, -1))) return url.href;
  const starts = schemes.map((scheme) => `${scheme}://`).join(" or ");
  throw new SettingsError(
    `${name} must be a whole address that begins with ${starts}. In a name or password, signs such as # and @ are written as %23 and %40.`,
  );
}

export const optionalAddresses = (optional: ReadSetting, ...names: string[]) =>
  names.map((name) => {
    const value = optional(name);
    return value && exactAddress(name, value);
  });
