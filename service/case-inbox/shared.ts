export { type Inbox, inboxOf, pageOf, statuses } from "./worklist";
