import { IconMenu2 } from "@tabler/icons-react";
import { type ReactNode, useEffect, useState, useSyncExternalStore } from "react";
import { startHere } from "../common/navigation/back";
import { leaveForSignIn } from "../common/navigation/linked-page";
import { whenIdle } from "../common/navigation/start-page";
import { checkConnectionCommon } from "../common/phone/network";
import { showLostNetwork } from "../common/screen/dialogs";
import { CatchAll, openPage } from "../common/screen/page";
import { restored } from "../common/signal";
import { hasLeftElsewhere } from "../common/signed-in/across-tabs";
import { companyName, hasSeveralCompanies } from "../common/signed-in/company";
import { hasNewStanding, hasOldTexts } from "../common/signed-in/outdated";
import { currentUser, signedInUser } from "../common/signed-in/user";
import { session } from "../common/stores";
import { text } from "../common/texts/labels";
import { FooterLine } from "./footer-line";
import "./frame.css";
import { activeName, onActiveEntry } from "./menu-visits";
import { DialogPlace } from "./open-dialog";
import { Product } from "./product";
import { startPushes } from "./push";
import { SideMenu } from "./side-menu";
import { isActivePage, markEntryOfThisPage } from "./side-menu-entries";
import { closeOverlay, isPanelOpen, onPanel, togglePanel } from "./side-panel";
import { UserMenu } from "./user-menu";
import { sendFeedback } from "./user-menu-entries";

interface Options {
  title?: string;
  /** The page that stands in for entries without one has no side menu. */
  hasSideMenu?: boolean;
  hasFooter?: boolean;
  /** Without a network. Unless told, the page returns to the entry page. */
  onOffline?(): void;
}

function PanelButton() {
  const isOpen = useSyncExternalStore(onPanel, isPanelOpen);
  return (
    <button
      type="button"
      className="toggle-panel"
      aria-label={text("frame_menu", "Menu")}
      aria-expanded={isOpen}
      onClick={togglePanel}
    >
      <IconMenu2 size={22} />
    </button>
  );
}

function PageName({ title }: Options) {
  const entryName = useSyncExternalStore(onActiveEntry, activeName);
  return <span id="selectedPageName">{(isActivePage() ? entryName : title) ?? entryName ?? title}</span>;
}

function SidePanel() {
  const [{ clientName }] = useState(currentUser);
  useEffect(() => {
    const closeByKey = (event: KeyboardEvent) => event.key === "Escape" && closeOverlay();
    document.addEventListener("keydown", closeByKey);
    return () => document.removeEventListener("keydown", closeByKey);
  }, []);
  return (
    <>
      <nav id="sidebar-left" className="side-panel" aria-label={text("frame_mainMenu", "Main menu")}>
        <Product organisation={clientName} />
        <div id="menuDisplayListDiv">
          <SideMenu />
        </div>
      </nav>
      <button
        type="button"
        className="panel-shade"
        aria-label={text("frame_closeMenu", "Close the menu")}
        onClick={closeOverlay}
      />
    </>
  );
}

function Frame({ children, title, hasSideMenu = true, hasFooter = true }: Options & { children: ReactNode }) {
  const [company] = useState(() => hasSeveralCompanies() && companyName());
  return (
    <div className={hasSideMenu ? "frame" : "frame without-panel"}>
      <a className="skip-link" href="#page">
        {text("frame_skip", "Skip to the page")}
      </a>
      <header className="top-bar">
        {hasSideMenu ? <PanelButton /> : <Product />}
        {hasSideMenu && <PageName title={title} />}
        {company && <span className="company-name">{company}</span>}
        <div id="navbar">
          <UserMenu />
        </div>
      </header>
      {hasSideMenu && <SidePanel />}
      <main id="page" tabIndex={-1}>
        <CatchAll>{children}</CatchAll>
      </main>
      <footer id="footerDivId">{hasFooter && <FooterLine />}</footer>
      <DialogPlace />
    </div>
  );
}

/** "Orvix - Rule" is a whole window title; a page's name follows the product's. */
const windowTitle = (title?: string) =>
  title?.startsWith("Orvix - ") ? title : ["Quorvane®", title].filter(Boolean).join(" - ");

/**
 * What every inner page does first: back to the entry page without a signed-in person, else the frame with
 * its menus, and the screen in it. Without a network the screen is not started, so that it asks for nothing.
 */
export function openInnerPage(
  screen: ReactNode,
  title?: string,
  { onOffline = () => showLostNetwork("leave"), ...options }: Omit<Options, "title"> = {},
) {
  // A browser also restores closed tabs with their stores.
  if (hasLeftElsewhere()) session.clear();
  if (!signedInUser() || hasOldTexts()) return leaveForSignIn();
  // This page may be none of theirs any more.
  if (hasNewStanding()) return location.replace("../index");
  if (session.get("isFirstScreen")) {
    session.remove("isFirstScreen");
    startHere();
  }
  markEntryOfThisPage();
  restored.subscribe(markEntryOfThisPage);
  // No control opens this dialog. It is reached by the operation's name alone.
  Object.assign(window, { sendFeedback });
  const isOnline = checkConnectionCommon();
  openPage(
    <Frame title={title} {...options}>
      {isOnline && screen}
    </Frame>,
    windowTitle(title),
  );
  if (isOnline) whenIdle(startPushes);
  else onOffline();
}
