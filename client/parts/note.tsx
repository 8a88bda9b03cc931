import type { ComponentProps, ReactNode } from "react";
import { text } from "../common/texts/labels";
import "./note.css";

/** A hint or a remark, in small grey letters. */
export const Note = (props: Omit<ComponentProps<"p">, "className">) => <p className="note" {...props} />;

interface Props {
  /** "No Records Found" unless told. */
  children?: ReactNode;
  /** A button that leads on. */
  action?: ReactNode;
}

/** In place of a list, a chart or a record that has nothing to show. */
export const EmptyState = ({
  children = text("default_norecordsfount", "No Records Found"),
  action,
}: Props) => (
  <div className="empty-state">
    <p role="status">{children}</p>
    {action}
  </div>
);

/** In place of what is still loading. It appears after a moment, so that a quick answer shows none. */
export const Spinner = () => (
  <div
    className="empty-state"
    role="progressbar"
    aria-busy="true"
    aria-label={text("frame_wait", "Please wait")}
  />
);
