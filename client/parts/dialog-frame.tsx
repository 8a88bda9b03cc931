import { IconX } from "@tabler/icons-react";
import { type ReactNode, useEffect, useRef } from "react";
import { restoreFocus } from "../common/screen/restore-focus";
import { text } from "../common/texts/labels";
import "./dialog-frame.css";

interface Props {
  id: string;
  title?: string;
  titleId?: string;
  /** What it is, where no title says so. */
  label?: string;
  /** Names the dialog, which then has the focus itself: a doubled Enter answers nothing. */
  question?: string;
  /** The id of the close button. */
  closeId?: string;
  opened: boolean;
  onClose(): void;
  /** Only its own buttons close it: what was typed in it is not lost by a key or a click beside it. */
  persistent?: boolean;
  /** 480, 760 or 1160 pixels wide, where the screen allows. */
  size?: "sm" | "md" | "lg";
  children: ReactNode;
}

/** A message that has come while the dialog was on its way, such as the refusal of what it asked for, stays above it. */
function raiseMessages() {
  for (const message of document.querySelectorAll<HTMLDialogElement>(".message-dialog[open]")) {
    // Out of the page it leaves the browser's top layer, without the event that tells of a closed one.
    message.remove();
    message.open = false;
    document.body.append(message);
    message.showModal();
  }
}

/** A dialog over the page, the browser's own. What carries `data-autofocus` in it gets the focus. */
export function DialogFrame({
  id,
  title,
  titleId,
  label = title,
  question,
  closeId,
  opened,
  onClose,
  persistent,
  size,
  children,
}: Props) {
  const dialog = useRef<HTMLDialogElement>(null);
  const asks = question !== undefined;
  useEffect(() => {
    const frame = dialog.current;
    if (!frame || !opened) return;
    const opener = document.activeElement as HTMLElement | null;
    frame.showModal();
    (asks ? frame : frame.querySelector<HTMLElement>("[data-autofocus]"))?.focus();
    raiseMessages();
    return () => {
      frame.close();
      // While a message lies over the page, the browser cannot give the focus back.
      const message = document.querySelector(".message-dialog[open]");
      if (message) message.addEventListener("close", () => restoreFocus(opener));
      else restoreFocus(opener);
    };
  }, [opened, asks]);
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the browser closes it by the Escape key.
    <dialog
      ref={dialog}
      id={id}
      className="dialog-frame"
      data-size={size}
      data-persistent={persistent || undefined}
      // Older browsers focus no dialog without it.
      tabIndex={asks ? -1 : undefined}
      aria-label={question ?? label}
      onCancel={(event) => {
        // React also hands on the events of a dialog inside this one, and of a file field.
        if (event.target !== dialog.current) return;
        event.preventDefault();
        if (!persistent) onClose();
      }}
      // Some browsers close it on a repeated Escape all the same.
      onClose={(event) => event.target === dialog.current && opened && !dialog.current.open && onClose()}
      onClick={(event) => event.target === dialog.current && !persistent && onClose()}
    >
      <div className="dialog-frame-content">
        <header>
          <h2 id={titleId}>{title}</h2>
          <button id={closeId} type="button" aria-label={text("default_close", "Close")} onClick={onClose}>
            <IconX size={22} />
          </button>
        </header>
        {opened && children}
      </div>
    </dialog>
  );
}
