import { IconMenu2 } from "@tabler/icons-react";
import { type ReactNode, useState } from "react";
import mark from "../assets/mark.svg";
import { dialogBoxErrorDisplayLoginCommon } from "../common/dialogs";
import { checkConnectionCommon, getMessageNetwokErrorCommon } from "../common/network";
import { openPage } from "../common/page";
import { session } from "../common/stores";
import { signedInUser } from "../common/user";
import { FooterLine } from "./footer-line";
import "./frame.css";
import { SideMenu } from "./side-menu";
import { UserMenu } from "./user-menu";

const foldedKey = "sidePanelFolded";

function Frame({ children }: { children: ReactNode }) {
  // On a phone the panel lies over the screen and starts closed; on a desk it stands beside it.
  const [isFolded, setFolded] = useState(() => session.get(foldedKey) === "true");
  const [isOver, setOver] = useState(false);
  const toggle = () => {
    if (matchMedia("(max-width: 767px)").matches) return setOver(!isOver);
    session.set(foldedKey, !isFolded);
    setFolded(!isFolded);
  };
  return (
    <div className={`frame ${isFolded ? "collapsePanel" : ""} ${isOver ? "panel-over" : ""}`}>
      <header className="top-bar">
        <button
          type="button"
          className="toggle-panel"
          aria-label="Menu"
          aria-expanded={isOver || !isFolded}
          onClick={toggle}
        >
          <IconMenu2 size={22} />
        </button>
        <span id="selectedPageName">{session.get("menuName")}</span>
        <div id="navbar">
          <UserMenu />
        </div>
      </header>
      <nav className="side-panel" aria-label="Main menu">
        <p className="product">
          <img src={mark} alt="" width={30} height={30} /> Quorvane
        </p>
        <div id="menuDisplayListDiv">
          <SideMenu />
        </div>
      </nav>
      {isOver && (
        <button
          type="button"
          className="panel-shade"
          aria-label="Close the menu"
          onClick={() => setOver(false)}
        />
      )}
      <main>{children}</main>
      <footer id="footerDivId">
        <FooterLine />
      </footer>
    </div>
  );
}

/**
 * What every inner page does first: back to the entry page without a signed-in person, else the frame with
 * its menus, and the screen in it. Without a network the screen is not started, so that it asks for nothing.
 */
export function openInnerPage(screen: ReactNode, title?: string) {
  if (!signedInUser()) return location.replace("../index");
  const isOnline = checkConnectionCommon();
  openPage(<Frame>{isOnline && screen}</Frame>, title ? `Quorvane® - ${title}` : "Quorvane®");
  if (!isOnline) dialogBoxErrorDisplayLoginCommon(getMessageNetwokErrorCommon(), "leave");
}
