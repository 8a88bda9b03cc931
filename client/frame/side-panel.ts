import { onBack } from "../common/navigation/back";
import { createSignal } from "../common/signal";

/** The side panel starts open on a desktop and closed on a phone. The body class `collapsePanel` inverts that. */
const phoneWidth = matchMedia("(max-width: 767px)");
const changed = createSignal();
export const onPanel = changed.subscribe;

export const isPanelOpen = () => document.body.classList.contains("collapsePanel") === phoneWidth.matches;

export function togglePanel() {
  document.body.classList.toggle("collapsePanel");
  changed.emit();
}

export function showSidePanel() {
  if (!isPanelOpen()) togglePanel();
}

/** Returns whether the panel lay over the page. */
export function closeOverlay(): boolean {
  const isOver = phoneWidth.matches && isPanelOpen();
  if (isOver) togglePanel();
  return isOver;
}
onBack(closeOverlay);

// Reset on a change of layout, or a collapsed desktop panel would open on a narrow screen.
phoneWidth.addEventListener("change", () => {
  document.body.classList.remove("collapsePanel");
  changed.emit();
});
