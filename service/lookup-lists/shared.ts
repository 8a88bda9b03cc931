export { unlessNameExists } from "./names";
export { searchedLabel, shownLabel } from "./shown-label";
export { addStarterLists } from "./starter-lists";
export { isMeantFor } from "./user-types";
