/** The colours of series that bring none of their own. */
export const palette = [
  "#0f6478",
  "#e39b2d",
  "#5aaec1",
  "#c4553f",
  "#5b8f4e",
  "#7a66a8",
  "#c76f9b",
  "#8a7354",
  "#36507f",
  "#9aa83a",
];
