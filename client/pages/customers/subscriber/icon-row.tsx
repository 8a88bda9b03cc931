/*
 * Draws a customer's icons as a row of buttons, each of which hands its window to onOpen. The
 * server's iconCode is at once the visible text, the React key and the key that finds the window,
 * while iconClassName selects the picture.
 */
import {
  IconAffiliate,
  IconBell,
  IconChartLine,
  IconCreditCard,
  IconDatabase,
  IconDeviceMobile,
  IconId,
  IconInfoCircle,
  IconNotes,
} from "@tabler/icons-react";
import classes from "./profile.module.css";
import { type ProfileWindow, windowByIconCode } from "./profile-windows";

const pictures = new Map([
  ["icon_account_info", IconId],
  ["icon_alert_history", IconBell],
  ["icon_payment_history", IconCreditCard],
  ["icon_deviceplan", IconDeviceMobile],
  ["icon_note_history", IconNotes],
  ["icon_score_history", IconChartLine],
  ["icon_social_network", IconAffiliate],
  ["icon_3rdparty", IconDatabase],
]);

interface Props {
  icons: { iconCode: string; iconClassName: string; isVisible: string }[];
  onOpen(shown: ProfileWindow): void;
}

export const IconRow = ({ icons, onOpen }: Props) => (
  <div className={classes.tiles}>
    {icons.map(({ iconCode, iconClassName, isVisible }) => {
      // Codes can arrive with escaped ampersands. They must be plain before the lookup below and
      // before React shows them, as React does not decode such text.
      const code = iconCode.replaceAll("&amp;", "&");
      const opens = isVisible === "Y" ? windowByIconCode.get(code) : undefined;
      // A visible icon without a known window is left out. One that is not marked "Y" stays in the
      // row as a disabled button.
      if (isVisible === "Y" && !opens) return null;
      // The ending is cut off first, so "icon_note_history_active" finds the same picture as
      // "icon_note_history". An unknown class gets IconInfoCircle.
      const Picture = pictures.get(iconClassName.replace(/_active$/, "")) ?? IconInfoCircle;
      return (
        <button
          key={code}
          type="button"
          title={code}
          disabled={!opens}
          onClick={() => opens && onOpen(opens)}
        >
          <span className={iconClassName} data-active={iconClassName.endsWith("_active") || undefined}>
            <Picture size={26} aria-hidden />
          </span>
          {code}
        </button>
      );
    })}
  </div>
);
