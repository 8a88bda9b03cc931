import { IconLayoutSidebar } from "@tabler/icons-react";
import { type ReactNode, useEffect, useState } from "react";
import { createPortal } from "react-dom";
import mark from "../assets/mark.svg";
import { element } from "../common/screen/element";
import { logout } from "../common/signed-in/sign-out";
import { clientLogo } from "../common/signed-in/user";
import { session } from "../common/stores";
import { text, textUnlessEnglish } from "../common/texts/labels";
import "./page-header.css";

/** Stores the page's name for back links, and sets the organisation's logo as the favicon. */
function announcePage() {
  session.set("currentPageName", location.href.split("/").at(-1));
  const href = clientLogo();
  if (href) document.head.append(element("link", { rel: "shortcut icon", type: "image/x-icon", href }));
}

/** Hides the whole side menu, where a screen wants the width. */
function SideMenuButton() {
  const [isShown, setShown] = useState(true);
  const toggle = () => {
    document.body.classList.toggle("no-side-menu", isShown);
    setShown(!isShown);
  };
  return (
    <button
      type="button"
      id="main-menu-toggle"
      className={`hidden-xs ${isShown ? "open" : "close"}`}
      aria-label={text("frame_sideMenu", "Side menu")}
      aria-pressed={isShown}
      onClick={toggle}
    >
      <IconLayoutSidebar size={20} />
    </button>
  );
}

interface Props {
  logo?: ReactNode;
  /** Entries before the last one, which signs out. */
  children?: ReactNode;
  logoutLabel?: string;
}

/** Also signs out of the social network, if its library is loaded. */
function onlogout() {
  window.FB?.logout();
  void logout();
}

/** A page's own entries, inside the frame's top bar. */
export function PageHeader({
  logo,
  children,
  logoutLabel = textUnlessEnglish("default_logout", "Logout"),
}: Props) {
  const [bar, setBar] = useState<Element | null>(null);
  useEffect(() => {
    announcePage();
    setBar(document.querySelector(".top-bar"));
  }, []);
  if (!bar) return null;
  return createPortal(
    <div id="headerDivId" className="page-header">
      {logo ?? <img src={mark} alt="Quorvane" width={28} height={28} />}
      <SideMenuButton />
      <ul>
        {children}
        <li>
          <button type="button" onClick={onlogout}>
            {logoutLabel}
          </button>
        </li>
      </ul>
    </div>,
    bar,
  );
}
