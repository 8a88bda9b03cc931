/*
 * Opens the not-found screen as a help page.
 */
import { text } from "../../common/texts/labels";
import { PageNotFound } from "./message-pages";
import { openHelpPage } from "./open-help-page";

openHelpPage(<PageNotFound />, text("messagePage_title", "Report Page"));
