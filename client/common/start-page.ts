import { startAnalytics } from "./analytics";
import "./base.css";
import { showFailure } from "./request";
import { session } from "./stores";

const languageTags: Record<string, string> = {
  "5": "ja",
  "7": "de",
  "8": "sv",
  "11": "nl",
  "14": "fr",
  "24": "es",
  "26": "en-GB",
  "27": "da",
  "28": "nb",
};

export const setLanguageTag = () => {
  document.documentElement.lang = languageTags[session.get("sessionLanguageId") ?? ""] ?? "en";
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
