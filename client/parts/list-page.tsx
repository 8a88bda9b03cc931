import { IconChevronDown, IconChevronUp } from "@tabler/icons-react";
import { type ReactNode, useState } from "react";
import { text } from "../common/texts/labels";
import { type AddAction, AddButton } from "./add-button";
import { IconButton } from "./icon-button";
import classes from "./list-page.module.css";

interface PageProps {
  title: string;
  titleId?: string;
  /** Where the page stands, shown above the title. */
  breadcrumb?: string[];
  /** Buttons and switches beside the title. */
  actions?: ReactNode;
  /** Begins a new entry of the page's list. */
  add?: AddAction | false;
  /** On a wide screen the second child, usually the form, stands beside the first. */
  split?: boolean;
  children: ReactNode;
}

/** The heading and the column of panels that every administration screen has. */
export const ListPage = ({ title, titleId, breadcrumb, actions, add, split, children }: PageProps) => (
  <div className={classes.page}>
    <div className={classes.head}>
      <div>
        {breadcrumb && <p className={classes.breadcrumb}>{breadcrumb.join(" › ")}</p>}
        <h1 id={titleId}>{title}</h1>
      </div>
      {(actions || add) && (
        <div className={classes.actions}>
          {actions}
          {add && <AddButton {...add} />}
        </div>
      )}
    </div>
    <div className={classes.panels} data-split={split || undefined}>
      {children}
    </div>
  </div>
);

interface PanelProps {
  id?: string;
  title?: ReactNode;
  actions?: ReactNode;
  /** A button hides and shows the content, which keeps its state. */
  foldable?: boolean;
  children: ReactNode;
}

/** A white box around a grid, a form or a chart. */
export function Panel({ id, title, actions, foldable, children }: PanelProps) {
  const [isOpen, setOpen] = useState(true);
  return (
    <section id={id} className={classes.panel} data-folded={!isOpen || undefined}>
      {(title || actions || foldable) && (
        <div className={classes.head}>
          {title && <h2>{title}</h2>}
          {actions && <div className={classes.actions}>{actions}</div>}
          {foldable && (
            <span className={classes.fold}>
              <IconButton
                icon={isOpen ? IconChevronUp : IconChevronDown}
                label={text("grid_details", "Details")}
                aria-expanded={isOpen}
                onClick={() => setOpen(!isOpen)}
              />
            </span>
          )}
        </div>
      )}
      {foldable ? <div hidden={!isOpen}>{children}</div> : children}
    </section>
  );
}
