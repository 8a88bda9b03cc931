/**
 * Every screen is a page of its own, so what outlives a screen lives in the browser's two stores.
 * They hold text only: `undefined` becomes the text "undefined", and some keys are compared as such.
 */
function store(area: () => Storage, prefix = "") {
  const get = (key: string): string | null => area().getItem(prefix + key);
  const set = (key: string, value: unknown) => area().setItem(prefix + key, String(value));
  const names = () =>
    Object.keys(area()).flatMap((key) => (key.startsWith(prefix) ? key.slice(prefix.length) : []));
  const remove = (...keys: string[]) => {
    for (const key of keys) area().removeItem(prefix + key);
  };
  return {
    get,
    set,
    /** The record under a key, or nothing when there is none or it cannot be read. */
    read<T>(key: string): T | undefined {
      try {
        return JSON.parse(get(key) ?? "null") ?? undefined;
      } catch {
        return undefined;
      }
    },
    write: (key: string, value: unknown) => set(key, JSON.stringify(value)),
    names,
    remove,
    clear: () => remove(...names()),
  };
}

/** The phone application's native side. An iPhone gives it to the top window alone, and Android serves no other. */
export const nativeShell = globalThis.window?.top?.Capacitor;
export const isApplication = Boolean(nativeShell?.isNativePlatform());

/**
 * Of this tab: the settings, the signed-in user, menus, search state. Phones end an application that lies behind another,
 * also while its camera is open: there it lies on the device, for this person alone.
 */
export const session = isApplication ? store(() => localStorage, "tab ") : store(() => sessionStorage);
/** Of this browser: language, tokens, screen texts. */
export const local = store(() => localStorage);
