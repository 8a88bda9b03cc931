import { createSignal } from "../common/signal";

/**
 * The side panel stands open on a desk and lies over the screen, closed at first, on a phone. The body's class
 * `collapsePanel` says that it is not as it was at first.
 */
const phoneWidth = matchMedia("(max-width: 767px)");
const changed = createSignal();
export const onPanel = changed.listen;

export const isPanelOpen = () => document.body.classList.contains("collapsePanel") === phoneWidth.matches;

export function togglePanel() {
  document.body.classList.toggle("collapsePanel");
  changed.tell();
}

export function showSidePanel() {
  if (!isPanelOpen()) togglePanel();
}

export function closeOverlay() {
  if (phoneWidth.matches && isPanelOpen()) togglePanel();
}

// What was folded on a wide window must not cover a narrow one.
phoneWidth.addEventListener("change", () => {
  document.body.classList.remove("collapsePanel");
  changed.tell();
});
