/*
 * Shows a picture beside a bold name, with the caller's further content below the name.
 */
import type { ReactNode } from "react";
import placeholder from "../../assets/user-profile.svg";
import classes from "./customers.module.css";

export const PersonHead = ({
  name,
  picture,
  children,
}: {
  name?: string;
  /**
   * An empty text counts as no picture too and gives the placeholder.
   */
  picture?: string;
  children?: ReactNode;
}) => (
  <div className={classes.person}>
    <img src={picture || placeholder} alt="" width={64} height={64} referrerPolicy="no-referrer" />
    <div>
      <strong>{name}</strong>
      {children}
    </div>
  </div>
);
