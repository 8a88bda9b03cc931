import { text } from "./labels";

let running = 0;
let leaving = false;
/** Another page is on its way. */
export const isLeaving = () => leaving;

function overlay(): HTMLElement {
  const known = document.getElementById("divOverLay");
  if (known) return known;
  const made = Object.assign(document.createElement("div"), { id: "divOverLay", hidden: true });
  made.setAttribute("role", "status");
  document.body.append(made);
  return made;
}

/** The veil stops pointers only: a key on the button that has the focus would send the same again. */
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
  const veil = overlay();
  veil.setAttribute("aria-label", text("frame_wait", "Please wait"));
  veil.hidden = false;
  try {
    return await work();
  } finally {
    running--;
    veil.hidden = running === 0;
  }
}

/** Opens another page. This one stays locked until the other has taken its place: on a slow line that takes seconds. */
export function leaveFor(address: string) {
  leaving = true;
  void whileBusy(() => new Promise((arrived) => setTimeout(arrived, 20_000))).then(() => {
    leaving = false;
  });
  location.assign(address);
}

// A page that comes back from the browser's memory is used again.
if (typeof window !== "undefined")
  window.addEventListener("pageshow", ({ persisted }) => {
    if (!persisted) return;
    leaving = false;
    running = 0;
    overlay().hidden = true;
  });
