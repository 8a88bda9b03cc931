export { shownLabel } from "./shown-label";
export { addStarterLists } from "./starter-lists";
