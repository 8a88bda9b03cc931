import { text } from "../../common/labels";
import { openHelpPage } from "./open-help-page";
import { PageNotFound } from "./stand-in";

openHelpPage(<PageNotFound />, text("standIn_title", "Report Page"));
