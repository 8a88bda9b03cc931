/*
 * Opens the inbox as an inner page under its title.
 */
import { textUnlessEnglish } from "../../common/texts/labels";
import { openInnerPage } from "../../frame/inner-page";
import { InboxPage } from "./inbox";

openInnerPage(<InboxPage />, textUnlessEnglish("inbox_header", "Inbox"));
