import { startAnalytics } from "./analytics";
import { followBack } from "./back";
import "./base.css";
import { text } from "./labels";
import { keepOpen } from "./open-pages";
import { phone } from "./phone";
import { showFailure } from "./request";
import { session } from "./stores";
import { topPage } from "./top-page";
import { hasLeftElsewhere, onLeftElsewhere, sessionMark, signedInUser } from "./user";

/** Sets the page's `lang` to that of its labels, for screen readers. */
export const setLanguageTag = () => {
  document.documentElement.lang = text("lang_meta", "en");
};

/** Defers work until the browser is idle. */
export const whenIdle = (work: () => void) => void (window.requestIdleCallback ?? setTimeout)(work);

/**
 * Going back, a browser may restore a page as it was left: the last person's concerns, or a typed password. Firefox
 * restores the tab's store with it. So such a page stays hidden until it is sure that nobody signed in or out meanwhile.
 */
function recheckAfterRestore() {
  const mark = sessionMark();
  const { classList } = document.documentElement;
  let store: [name: string, value: string][] = [];
  window.addEventListener("pagehide", ({ persisted }) => {
    if (!persisted) return;
    classList.add("left");
    store = signedInUser() ? Object.entries({ ...sessionStorage }) : [];
  });
  window.addEventListener("pageshow", ({ persisted }) => {
    if (!persisted) return;
    if (sessionMark() === mark) {
      // A step too far back, the entry page has emptied the tab's store. Firefox shows it as it was to this page alone,
      // and stores nothing that seems to stand there already.
      for (const [name, value] of signedInUser() ? Object.entries({ ...sessionStorage }) : store) {
        session.remove(name);
        session.set(name, value);
      }
      return classList.remove("left");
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
function keepWordsFromBrowser() {
  document.addEventListener("focusin", ({ target }) => {
    if (target instanceof HTMLInputElement && !target.hasAttribute("autocomplete"))
      target.autocomplete = "off";
  });
}

/** The start-up common to all pages. Returns the root element. */
export function startPage(title = "Quorvane®"): HTMLElement {
  document.title = title;
  setLanguageTag();
  recheckAfterRestore();
  keepWordsFromBrowser();
  startAnalytics();
  followBack();
  if (signedInUser()) keepOpen();
  if (phone().platform !== "web") void import("./application").then((it) => it.startApplication());
  window.addEventListener("unhandledrejection", ({ reason }) => showFailure(reason));
  const root = document.getElementById("root");
  if (!root) throw new Error("The page has no root.");
  return root;
}
