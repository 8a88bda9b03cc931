import { useEffect, useState } from "react";

/**
 * The entries of a list that depend on `key`, such as a company's departments. There are none without a key,
 * and never those of an earlier one. `load` must stand outside the component.
 */
export function useChoices<Entry>(
  key: string | undefined,
  load: (key: string) => Promise<Entry[] | undefined>,
) {
  const [loaded, setLoaded] = useState<{ key: string; entries?: Entry[] }>();
  useEffect(() => {
    if (key === undefined) return;
    let isCurrent = true;
    void load(key).then((entries) => isCurrent && setLoaded({ key, entries }));
    return () => {
      isCurrent = false;
    };
  }, [key, load]);
  return loaded?.key === key ? loaded?.entries : undefined;
}
