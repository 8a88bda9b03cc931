import { startAnalytics } from "./analytics";
import "./base.css";
import { text } from "./labels";
import { showFailure } from "./request";

/** That of the texts, so that they are read out as they are meant. */
export const setLanguageTag = () => {
  document.documentElement.lang = text("lang_meta", "en");
};

/** For what nobody waits for at first sight. */
export const whenIdle = (work: () => void) => void (window.requestIdleCallback ?? setTimeout)(work);

/** What every page does, whatever draws it. Gives the place for the screen. */
export function startPage(title = "Quorvane®"): HTMLElement {
  document.title = title;
  setLanguageTag();
  startAnalytics();
  window.addEventListener("unhandledrejection", ({ reason }) => showFailure(reason));
  const root = document.getElementById("root");
  if (!root) throw new Error("The page has no root.");
  return root;
}
