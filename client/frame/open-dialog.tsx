import { type ComponentType, useSyncExternalStore } from "react";
import { createSignal } from "../common/signal";

export interface DialogProps {
  opened: boolean;
  onClose(): void;
}

/** The dialog that was opened last. It stays in the page when it is closed, so that it gives the focus back. */
let shown: { Dialog: ComponentType<DialogProps>; opened: boolean } | undefined;
const changed = createSignal();

function show(next: typeof shown) {
  shown = next;
  changed.emit();
}

/** Opens one of the frame's dialogs, loading its code on first use. */
export async function openDialog(load: () => Promise<{ default: ComponentType<DialogProps> }>) {
  const { default: Dialog } = await load();
  show({ Dialog, opened: true });
}

export function DialogPlace() {
  const current = useSyncExternalStore(changed.subscribe, () => shown);
  if (!current) return null;
  const { Dialog, opened } = current;
  return <Dialog opened={opened} onClose={() => show({ Dialog, opened: false })} />;
}
