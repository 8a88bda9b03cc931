export { type Inbox, inboxOf, isCountedIn, isIn } from "./inboxes";
export { pageOf, statuses } from "./worklist";
