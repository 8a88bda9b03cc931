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
