import { IconHome } from "@tabler/icons-react";
import type { MouseEvent } from "react";
import { leaveForPortal, logout } from "../common/identity";
import { text } from "../common/labels";
import { session } from "../common/stores";
import { Product } from "./product";
import "./sign-in-bar.css";

/** The top of the pages between the sign-in and the first screen, with the way back out. */
export function SignInBar() {
  const portal = session.read<string>("hcmBackUrl");
  const home = text("default_hcmlogout", "HCM Home");
  const address = `${portal}${encodeURIComponent(session.get("hcmToken") ?? "")}`;
  const leave = (event: MouseEvent) => {
    event.preventDefault();
    void leaveForPortal(address);
  };
  return (
    <header className="sign-in-bar">
      <Product />
      {portal && (
        <a href={address} title={home} aria-label={home} onClick={leave}>
          <IconHome size={22} />
        </a>
      )}
      <button type="button" onClick={() => void logout()}>
        {text("default_logout", "Log Out")}
      </button>
    </header>
  );
}
