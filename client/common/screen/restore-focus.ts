/** Gives the keyboard a new place when what had the focus has gone. */
export function restoreFocus(place: HTMLElement | null | undefined, options?: FocusOptions) {
  if (document.activeElement === document.body) place?.focus(options);
}
