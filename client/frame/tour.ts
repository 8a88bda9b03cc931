/*
 * Chooses the guided tour for the signed-in person and plays it with driver.js. tourGuideMenu asks
 * chooseTour for a list name; that looks at the screen width and the administrator view first and
 * goes to the role rules only outside that view. With a name, the side panel is opened and the
 * steps are built and played; without one, a message says that there is no guide. The session
 * keeps a mark for each of the two menus.
 */
import { driver } from "driver.js";
import "driver.js/dist/driver.css";
import { onShowMsgDialog } from "../common/screen/dialogs";
import { currentUser, isStakeholder } from "../common/signed-in/user";
import { session } from "../common/stores";
import { text } from "../common/texts/labels";
import { isAdminView } from "./menu-lists";
import { closeOverlay, showSidePanel } from "./side-panel";
import "./tour.css";
import { getSteps, shown, type TourList } from "./tour-steps";

interface Guided {
  userTypeCode: string;
  adminFlag: string;
  clientName: string;
}

/**
 * The code is compared first, and the condition is asked only when it matches, so isStakeholder()
 * runs just for "ST".
 */
type Rule = [userTypeCode: string, applies: (who: Guided) => boolean, list: TourList];
const isAdmin = ({ adminFlag }: Guided) => adminFlag === "Y";
const isOf = (name: string) => (who: Guided) => who.clientName === name;

/** The first matching row names the tour; no match means no tour. */
const rules: Rule[] = [
  ["ST", (who) => !isAdmin(who) && isStakeholder(), "stakeHolderemployee"],
  ["ST", (who) => !isAdmin(who), "employee"],
  ["ST", isOf("Norvale Stakeholder"), "stakeHolder"],
  ["ST", isOf("Tamsford"), "employee"],
  ["TH", () => true, "teamLead"],
  ["HM", isOf("Norvale Stakeholder"), "stakeholderManager"],
  ["HM", (who) => !isAdmin(who), "manager"],
  ["HM", isAdmin, "managerAndAdmin"],
];

/**
 * Type "ST" with admin flag "N" passes the first row only for a stakeholder and otherwise ends at
 * the second, "employee". The narrower row must therefore stay above. With flag "Y" and a client
 * name that no row lists, the result is undefined.
 */
export const tourFor = (who: Guided) =>
  rules.find(([code, applies]) => code === who.userTypeCode && applies(who))?.[2];

/** The tour of the menu that is shown, and the session key that records that it ran. */
export function chooseTour(screenWidth = screen.width): TourList | undefined {
  // Up to 767 pixels only the administrator view has a tour, and only while its flag is exactly
  // "true"; a missing flag counts as no. Wider screens skip this test, so there the tour can be
  // repeated.
  if (screenWidth <= 767 && !(isAdminView() && session.get("toolTipShowFlagOnAdminView") === "true"))
    return undefined;
  // Written before the role is looked up, so the mark is set even if no rule matches. On a narrow
  // screen this ends the administrator's tour for the session.
  session.set(isAdminView() ? "toolTipShowFlagOnAdminView" : "toolTipShowFlag", "false");
  return isAdminView() ? "adminView" : tourFor(currentUser());
}

/** Walks through the menu entries of the person's role. */
export function tourGuideMenu() {
  const list = chooseTour();
  if (!list)
    return void onShowMsgDialog(
      text("tour_none", "There is no guide for this screen."),
      "",
      text("userMenu_guide", "Help Guide"),
    );
  // Comes before getSteps, which looks up the menu entries at once, and before the highlighting,
  // which needs them in view. closeOverlay is called when the tour is destroyed, however it ended.
  showSidePanel();
  driver({
    steps: getSteps(list),
    popoverClass: "tour",
    overlayColor: "#0c232a",
    overlayOpacity: 0.5,
    stagePadding: 2,
    stageRadius: 10,
    animate: !matchMedia("(prefers-reduced-motion: reduce)").matches,
    onDestroyed: closeOverlay,
    showProgress: true,
    progressText: "{{current}} / {{total}}",
    nextBtnText: shown("default_next", "Next"),
    prevBtnText: shown("default_previous", "Previous"),
    closeBtnLabel: text("default_close", "Close"),
    doneBtnText: shown("default_close", "Close"),
  }).drive();
}
