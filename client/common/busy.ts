import { element } from "./element";
import { text } from "./labels";

let running = 0;
let leaving = false;
/** True while something is being saved. */
export const isBusy = () => running > 0;
/** True while a navigation is under way. */
export const isLeaving = () => leaving;

function overlay(): HTMLElement {
  const known = document.getElementById("divOverLay");
  if (known) return known;
  const made = element("div", { id: "divOverLay", hidden: true });
  made.setAttribute("role", "status");
  document.body.append(made);
  return made;
}

/** The overlay blocks pointers only: Enter on the focused button would submit again. */
function refuseInput(event: Event) {
  if (running === 0 || (event.target as Element).closest?.("dialog")) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}
if (typeof document !== "undefined")
  for (const type of ["click", "submit", "beforeinput"]) document.addEventListener(type, refuseInput, true);

/** Locks the page while something is saved or loaded that the whole page waits for. */
export async function whileBusy<T>(work: () => Promise<T>): Promise<T> {
  running++;
  const layer = overlay();
  layer.setAttribute("aria-label", text("frame_wait", "Please wait"));
  layer.hidden = false;
  try {
    return await work();
  } finally {
    running--;
    layer.hidden = running === 0;
  }
}

/** Navigates, and keeps this page locked until the next one has loaded. With "replace", no step back leads here. */
export function leaveFor(address: string, how: "assign" | "replace" = "assign") {
  leaving = true;
  void whileBusy(() => new Promise((arrived) => setTimeout(arrived, 20_000))).then(() => {
    leaving = false;
  });
  location[how](address);
}

// Unlock a page that is restored from the back/forward cache.
if (typeof window !== "undefined")
  window.addEventListener("pageshow", ({ persisted }) => {
    if (!persisted) return;
    leaving = false;
    running = 0;
    overlay().hidden = true;
  });
