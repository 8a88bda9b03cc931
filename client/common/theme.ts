/*
 * Sets the colours, fonts and component defaults that Mantine draws with.
 */
import { createTheme } from "@mantine/core";
import { text } from "./labels";

/**
 * Shades count from zero, so 7 is "#0f6478". The close label is read once, as the module loads:
 * labels stored later do not change it.
 */
export const theme = createTheme({
  primaryColor: "petrol",
  primaryShade: 7,
  defaultRadius: "md",
  cursorType: "pointer",
  fontFamily: 'system-ui, -apple-system, "Segoe UI", Roboto, "Noto Sans", "Noto Sans CJK JP", sans-serif',
  headings: { fontWeight: "650" },
  components: {
    Modal: {
      defaultProps: { centered: true, closeButtonProps: { "aria-label": text("default_close", "Close") } },
      styles: { title: { fontSize: "1.125rem", fontWeight: 650 } },
    },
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
