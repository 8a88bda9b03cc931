/*
 * Draws a bar with the product's name and one way to sign out. People who came from a portal see a
 * home icon, others a button with text, and both end in the same logout call.
 */
import { IconHome } from "@tabler/icons-react";
import type { MouseEvent } from "react";
import { logout, portalToReturnTo } from "../common/signed-in/sign-out";
import { session } from "../common/stores";
import { text } from "../common/texts/labels";
import { Product } from "./product";
import "./sign-in-bar.css";

/** The top of the pages between the sign-in and the first screen, with the way back out. */
export function SignInBar() {
  // Both the stored address and portalToReturnTo must yield something; otherwise the plain button
  // is shown.
  const address = session.read<string>("hcmBackUrl") && portalToReturnTo();
  const home = text("default_hcmlogout", "HCM Home");
  const leave = (event: MouseEvent) => {
    // The address is there for the link itself; a plain click runs logout instead of following it.
    event.preventDefault();
    void logout();
  };
  return (
    <header className="sign-in-bar">
      <Product />
      {address ? (
        <a href={address} title={home} aria-label={home} onClick={leave}>
          <IconHome size={22} />
        </a>
      ) : (
        <button type="button" onClick={() => void logout()}>
          {text("default_logout", "Log Out")}
        </button>
      )}
    </header>
  );
}
