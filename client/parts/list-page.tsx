import type { ReactNode } from "react";
import classes from "./list-page.module.css";

interface PageProps {
  title: string;
  /** Where the page stands, shown above the title. */
  breadcrumb?: string[];
  /** Buttons and switches beside the title. */
  actions?: ReactNode;
  /** On a wide screen the second child, usually the form, stands beside the first. */
  split?: boolean;
  children: ReactNode;
}

/** The heading and the column of panels that every administration screen has. */
export const ListPage = ({ title, breadcrumb, actions, split, children }: PageProps) => (
  <div className={classes.page}>
    <div className={classes.head}>
      <div>
        {breadcrumb && <p className={classes.breadcrumb}>{breadcrumb.join(" › ")}</p>}
        <h1>{title}</h1>
      </div>
      {actions && <div className={classes.actions}>{actions}</div>}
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
  children: ReactNode;
}

/** A white box around a grid, a form or a chart. */
export const Panel = ({ id, title, actions, children }: PanelProps) => (
  <section id={id} className={classes.panel}>
    {(title || actions) && (
      <div className={classes.head}>
        {title && <h2>{title}</h2>}
        {actions && <div className={classes.actions}>{actions}</div>}
      </div>
    )}
    {children}
  </section>
);
