export { type Inbox, inboxOf } from "./inboxes";
export { pageOf, statuses } from "./worklist";
