import { Fragment, type ReactNode } from "react";
import classes from "./notices.module.css";

export type Fact = [caption: string, value: ReactNode, id?: string];

/** Captions with their values, as a confirmation lists them. */
export const Facts = ({ facts }: { facts: Fact[] }) => (
  <dl className={classes.facts}>
    {facts.map(([caption, value, id]) => (
      <Fragment key={caption}>
        <dt>{caption}:</dt>
        <dd id={id}>{value}</dd>
      </Fragment>
    ))}
  </dl>
);
