/*
 * Shows the signed-in client's logo as a link, and renders nothing without a user or a logo path.
 */
import { useState } from "react";
import { deployment } from "../../../common/deployment";
import { clientLogo, signedInUser } from "../../../common/signed-in/user";
import classes from "./map.module.css";

export function ClientLogo({ height }: { height: number }) {
  // Set when the image fails to load, so that a broken picture takes its link away with it.
  const [isMissing, setMissing] = useState(false);
  const user = signedInUser();
  const clientLogoPath = clientLogo();
  if (!user || !clientLogoPath || isMissing) return null;
  return (
    <a className={classes.logo} href={deployment.map?.logoLink} target="_blank" rel="noreferrer">
      <img src={clientLogoPath} alt={user.clientName} height={height} onError={() => setMissing(true)} />
    </a>
  );
}
