import { useState } from "react";
import { deployment } from "../../../common/deployment";
import { session } from "../../../common/stores";
import { signedInUser } from "../../../common/user";
import classes from "./map.module.css";

export function ClientLogo({ height }: { height: number }) {
  const [isMissing, setMissing] = useState(false);
  const user = signedInUser();
  if (!user?.clientLogo || isMissing) return null;
  const clientLogoPath = `${session.get("clientImageResourcePath")}clientlogo/${user.clientLogo}`;
  return (
    <a className={classes.logo} href={deployment.map?.logoLink} target="_blank" rel="noreferrer">
      <img src={clientLogoPath} alt={user.clientName} height={height} onError={() => setMissing(true)} />
    </a>
  );
}
