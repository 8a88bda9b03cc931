import { type ReactNode, useEffect, useState } from "react";
import { text } from "../../../common/texts/labels";
import classes from "./credentials.module.css";
import type { Passwords } from "./password-checks";

/** Colours the field in it and says how strong its password is. The word lists are large: they come with the first key. */
export function StrengthMeter({ typed, children }: { typed: Passwords; children: ReactNode }) {
  const { newPassword, loginName } = typed;
  const [measured, setMeasured] = useState<{ level: number; percent: number }>();
  useEffect(() => {
    if (!newPassword) return setMeasured(undefined);
    let isCurrent = true;
    import("../../../../contract/password-strength").then(
      ({ strengthOf }) => isCurrent && setMeasured(strengthOf(newPassword, [loginName])),
      // The meter only informs: without it the page works.
      () => {},
    );
    return () => {
      isCurrent = false;
    };
  }, [newPassword, loginName]);
  return (
    <div className={classes.strength} data-level={measured?.level}>
      {children}
      <output id="pwdStrength">
        {measured && text("credentials_strength", "Your password strength is {percent}%", measured)}
      </output>
    </div>
  );
}
