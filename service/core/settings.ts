export class SettingsError extends Error {}

/** Reads a setting; an empty one counts as missing. */
export type ReadSetting = (name: string) => string | undefined;

export function address(name: string, value: string): string {
  const whole = exactAddress(name, value);
  return whole.endsWith("/") ? whole : `${whole}/`;
}

export function exactAddress(name: string, value: string): string {
  let url: URL;
  try {
    url = new URL(value);
  } catch {
    throw new SettingsError(`${name} must be a whole address such as https://example.org/, not "${value}".`);
  }
  if (!/^https?:$/.test(url.protocol))
    throw new SettingsError(`${name} must begin with http:// or https://.`);
  return url.href;
}

export const optionalAddresses = (optional: ReadSetting, ...names: string[]) =>
  names.map((name) => {
    const value = optional(name);
    return value && exactAddress(name, value);
  });
