export interface Option {
  value: string;
  label: string;
}

/** The value of a list's placeholder. */
export const none = "-1";

export const toOptions = <T>(
  entries: T[] | undefined,
  describe: (entry: T) => [string | number, string],
): Option[] => (entries ?? []).map(describe).map(([value, label]) => ({ value: String(value), label }));

export const withPlaceholder = (label: string, entries: Option[]) => [{ value: none, label }, ...entries];
