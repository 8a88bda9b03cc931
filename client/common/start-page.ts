import { startAnalytics } from "./analytics";
import { followBack } from "./back";
import "./base.css";
import { text } from "./labels";
import { phone } from "./phone";
import { showFailure } from "./request";

/** Sets the page's `lang` to that of its labels, for screen readers. */
export const setLanguageTag = () => {
  document.documentElement.lang = text("lang_meta", "en");
};

/** Defers work until the browser is idle. */
export const whenIdle = (work: () => void) => void (window.requestIdleCallback ?? setTimeout)(work);

/** The start-up common to all pages. Returns the root element. */
export function startPage(title = "Quorvane®"): HTMLElement {
  document.title = title;
  setLanguageTag();
  startAnalytics();
  followBack();
  if (phone().platform !== "web") void import("./application").then((it) => it.startApplication());
  window.addEventListener("unhandledrejection", ({ reason }) => showFailure(reason));
  const root = document.getElementById("root");
  if (!root) throw new Error("The page has no root.");
  return root;
}
