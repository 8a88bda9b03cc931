import { restored } from "../signal";
import { text } from "../texts/labels";
import { element } from "./element";

/** What the page waits for. "drawing": the answer is there, and its outcome is on the way to the screen. */
const running = new Map<symbol, "working" | "drawing">();
let leaving = false;
/** True while something is being saved. */
export const isBusy = () => running.size > 0;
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

/** The overlay blocks pointers only, and a form in a dialog lies above it. A message can be closed at any time. */
function refuseInput(event: Event) {
  // Typing does nothing twice.
  const isLocked = event.type === "beforeinput" ? [...running.values()].includes("working") : isBusy();
  if (!isLocked || (event.target as Element).closest?.(".message-dialog")) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}
if (typeof document !== "undefined")
  for (const type of ["click", "submit", "beforeinput"]) document.addEventListener(type, refuseInput, true);

/** React draws in a task of its own, which a frame may come before. */
export const drawn = () => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)));

/**
 * Locks the page while something is saved or loaded that the whole page waits for, and until the outcome is drawn: a
 * second tap would do it again.
 */
export async function whileBusy<T>(work: () => Promise<T>): Promise<T> {
  const own = Symbol();
  running.set(own, "working");
  const layer = overlay();
  layer.setAttribute("aria-label", text("frame_wait", "Please wait"));
  layer.hidden = false;
  try {
    return await work();
  } finally {
    running.set(own, "drawing");
    void drawn().then(() => {
      running.delete(own);
      layer.hidden = !isBusy();
    });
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

restored.subscribe(() => {
  leaving = false;
  running.clear();
  overlay().hidden = true;
});
