/**
 * Every screen is a page of its own, so what outlives a screen lives in the browser's two stores.
 * They hold text only: `undefined` becomes the text "undefined", and some keys are compared as such.
 */
function store(area: () => Storage) {
  const get = (key: string): string | null => area().getItem(key);
  return {
    get,
    set: (key: string, value: unknown) => area().setItem(key, String(value)),
    /** The record under a key, or nothing when there is none or it cannot be read. */
    read<T>(key: string): T | undefined {
      try {
        return JSON.parse(get(key) ?? "null") ?? undefined;
      } catch {
        return undefined;
      }
    },
    write: (key: string, value: unknown) => area().setItem(key, String(JSON.stringify(value))),
    remove: (...keys: string[]) => {
      for (const key of keys) area().removeItem(key);
    },
    clear: () => area().clear(),
  };
}

/** Of this tab: the settings, the signed-in user, menus, search state. */
export const session = store(() => sessionStorage);
/** Of this browser: language, tokens, screen texts. */
export const local = store(() => localStorage);
