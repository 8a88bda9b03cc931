import { openInnerPage } from "../../frame/inner-page";
import { InboxPage } from "./inbox";

openInnerPage(<InboxPage />, "Inbox");
