import { restored } from "../signal";

/** Steps back that the page has taken itself, and that have not arrived yet. */
let ownSteps = 0;

/** Takes an entry off the history that this page has added. What lies over the page stays. */
export function stepBack() {
  ownSteps++;
  history.back();
}

/** What lies over a page besides dialogs. Each returns whether it was open. */
const overlays = new Set<() => boolean>();
export function onBack(close: () => boolean) {
  overlays.add(close);
  return () => void overlays.delete(close);
}

const openDialogs = (which = "") => [...document.querySelectorAll<HTMLDialogElement>(`dialog[open]${which}`)];

/** Takes every question back unanswered. */
function withdrawAll(which?: string) {
  for (const dialog of openDialogs(which)) dialog.close("");
  for (const close of overlays) close();
}

/** Closes what lies uppermost over the page. False when nothing does. */
function withdraw(): boolean {
  const uppermost = openDialogs().at(-1);
  uppermost?.close("");
  return Boolean(uppermost) || [...overlays].some((close) => close());
}

/** From here the phone's Back button leaves the application: what lies before is the sign-in. */
export const startHere = () => history.replaceState({ ...history.state, isStart: true }, "");

/**
 * Whether a reload or a step back has opened this page, so that it shows again what `history.state` names. A link to the
 * same address keeps that state, and leads to the page's start.
 */
export function isReopened(): boolean {
  const [visit] = performance.getEntriesByType("navigation") as PerformanceNavigationTiming[];
  return visit?.type !== "navigate";
}

/** A question belongs to what it was asked over, so the way back takes it along. */
export function followBack() {
  window.addEventListener("popstate", () => {
    if (ownSteps > 0) ownSteps--;
    else withdrawAll();
  });
  restored.subscribe(() => {
    ownSteps = 0;
    // What was typed in a form is there when somebody comes back.
    withdrawAll(":not([data-persistent])");
  });
}

/** The phone's own Back button. `leave` puts the application away. */
export function leaveByBack(leave: () => void) {
  if (withdraw()) return;
  if (history.state?.isStart || history.length === 1) leave();
  else history.back();
}
