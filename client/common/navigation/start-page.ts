import { startAnalytics } from "../analytics";
import { followBack } from "./back";
import "../screen/base.css";
import { showFailure } from "../screen/failure";
import { restored, retried } from "../signal";
import { hasLeftElsewhere, lastChange, onLeftElsewhere } from "../signed-in/across-tabs";
import { holdSession, stayUncached } from "../signed-in/open-pages";
import { signedInUser } from "../signed-in/user";
import { isApplication, session } from "../stores";
import { text } from "../texts/labels";
import { shownDrafts } from "../typed/drafts";
import { topPage } from "./top-page";

/** Sets the page's `lang` to that of its labels, for screen readers. */
export const setLanguageTag = () => {
  document.documentElement.lang = text("lang_meta", "en");
};

/** Defers work until the browser is idle. */
export const whenIdle = (work: () => void) => void (window.requestIdleCallback ?? setTimeout)(work);

/**
 * Going back, a browser may show a page as it was left: the last person's concerns, a typed password, or what was sent
 * since. It stays hidden until it is sure that it belongs to the same person and company, with the same drafts; otherwise
 * it loads anew, as every page before the sign-in does.
 */
function followRestores() {
  // Firefox gives such a page the tab's store as it was, too: with the company and the drafts of that time.
  if (navigator.userAgent.includes("Firefox")) stayUncached();
  const stateOf = () => [lastChange(), session.get("sessionProjectId")].join();
  const loaded = stateOf();
  const { classList } = document.documentElement;
  let drafts = "";
  window.addEventListener("pagehide", ({ persisted }) => {
    if (!persisted) return;
    classList.add("left");
    drafts = shownDrafts().join();
  });
  window.addEventListener("pageshow", ({ persisted }) => {
    if (!persisted) return;
    if (signedInUser() && stateOf() === loaded && shownDrafts().join() === drafts) {
      classList.remove("left");
      return restored.emit();
    }
    if (hasLeftElsewhere()) session.clear();
    location.reload();
  });
  onLeftElsewhere(() => {
    classList.add("left");
    session.clear();
    location.replace(topPage("index"));
  });
}

/**
 * Browsers offer what was typed in a field to whoever types there next: names that were searched for, on a computer that
 * others use too. Fields for one's own details say so, and may be filled in.
 */
function turnOffSuggestions() {
  document.addEventListener("focusin", ({ target }) => {
    if (target instanceof HTMLInputElement && !target.hasAttribute("autocomplete"))
      target.autocomplete = "off";
  });
}

/** A picture whose load broke off comes when the network is back, or with the next look at the page. */
function retryPictures() {
  const broken = new Set<HTMLImageElement>();
  const retry = () => {
    for (const picture of broken) picture.setAttribute("src", picture.src);
    broken.clear();
  };
  document.addEventListener(
    "error",
    ({ target }) => target instanceof HTMLImageElement && broken.add(target),
    true,
  );
  document.addEventListener("visibilitychange", retry);
  window.addEventListener("online", retry);
}

/** The start-up common to all pages. Returns the root element. */
export function startPage(title = "Quorvane®"): HTMLElement {
  document.title = title;
  setLanguageTag();
  followRestores();
  turnOffSuggestions();
  retryPictures();
  window.addEventListener("online", retried.emit);
  startAnalytics();
  followBack();
  if (signedInUser()) holdSession();
  // A frame, such as the word cloud, is no page to resume.
  if (isApplication && window === top)
    // Where the line has just dropped, Back does on this page what the phone makes of it.
    void import("../phone/application").then((it) => it.startApplication(), console.log);
  window.addEventListener("unhandledrejection", ({ reason }) => showFailure(reason));
  const root = document.getElementById("root");
  if (!root) throw new Error("The page has no root.");
  return root;
}
