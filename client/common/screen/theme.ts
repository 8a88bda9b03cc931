import { type ComboboxItem, createTheme, type OptionsFilter } from "@mantine/core";
import type { SyntheticEvent } from "react";
import { holdsWords } from "../../../contract/fold-words.ts";

/** No list here has groups. */
const foundOptions: OptionsFilter = ({ options, search, limit }) =>
  (options as ComboboxItem[]).filter(({ label }) => holdsWords(label, search)).slice(0, limit);

// A drop-down in a portal would lie below an open modal dialog.
export const inPlace = { withinPortal: false, floatingStrategy: "fixed" as const };
const withList = { defaultProps: { comboboxProps: inPlace, filter: foundOptions } };
/** What is typed then replaces the chosen entry. The browser sets its caret only after these events. */
const selectText = ({ currentTarget }: SyntheticEvent<HTMLInputElement>) =>
  requestAnimationFrame(() => currentTarget.select());
const withPopover = { defaultProps: { popoverProps: inPlace } };

/** The build writes the variables of these colours only. */
export const colorsInUse = ["petrol", "gray", "dark", "red"];

export const theme = createTheme({
  primaryColor: "petrol",
  primaryShade: 7,
  defaultRadius: "md",
  cursorType: "pointer",
  // An accordion would wait for the end of a transition that "base.css" leaves out.
  respectReducedMotion: true,
  fontFamily: 'system-ui, -apple-system, "Segoe UI", Roboto, "Noto Sans", "Noto Sans CJK JP", sans-serif',
  headings: { fontWeight: "650" },
  components: {
    // It would be a child that a menu must not have.
    Menu: { defaultProps: { withInitialFocusPlaceholder: false } },
    Select: { defaultProps: { ...withList.defaultProps, onFocus: selectText, onClick: selectText } },
    MultiSelect: withList,
    TagsInput: withList,
    Autocomplete: withList,
    ColorInput: withPopover,
  },
  colors: {
    petrol: [
      "#eef7f9",
      "#dfedf0",
      "#b9dbe2",
      "#90c8d4",
      "#6fb8c8",
      "#5aaec1",
      "#2f8599",
      "#0f6478",
      "#0c5364",
      "#0f3d4c",
    ],
  },
});

/** For the toolkit's provider. The build has written the variables already, so no page works them out. */
export const providerProps = {
  theme,
  forceColorScheme: "light",
  withCssVariables: false,
  withGlobalClasses: false,
} as const;
