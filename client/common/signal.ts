/** Notifies components of a change outside of them, in the form that `useSyncExternalStore` wants. */
export function createSignal() {
  const listeners = new Set<() => void>();
  return {
    emit() {
      for (const listener of listeners) listener();
    },
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}

/** Fires when somebody comes back to this page, and the browser shows it as it was left: what it has loaded may be old. */
export const restored = createSignal();

/** Fires when the network is back, and when somebody loads again what has failed: all that has failed tries again. */
export const retried = createSignal();
