import { IconHome } from "@tabler/icons-react";
import { logout } from "../common/identity";
import { text } from "../common/labels";
import { session } from "../common/stores";
import { Product } from "./product";
import "./sign-in-bar.css";

/** The top of the pages between the sign-in and the first screen, with the way back out. */
export function SignInBar() {
  const portal = session.read<string>("hcmBackUrl");
  const home = text("default_hcmlogout", "HCM Home");
  return (
    <header className="sign-in-bar">
      <Product />
      {portal ? (
        <a href={portal + encodeURIComponent(session.get("hcmToken") ?? "")} title={home} aria-label={home}>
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
