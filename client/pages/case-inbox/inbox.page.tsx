import { translated } from "../../common/labels";
import { openInnerPage } from "../../frame/inner-page";
import { InboxPage } from "./inbox";

openInnerPage(<InboxPage />, translated("inbox_header", "Inbox"));
