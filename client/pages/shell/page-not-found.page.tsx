import { text } from "../../common/labels";
import { PageNotFound } from "./message-pages";
import { openHelpPage } from "./open-help-page";

openHelpPage(<PageNotFound />, text("messagePage_title", "Report Page"));
