import { openHelpPage } from "./open-help-page";
import { PageNotFound } from "./stand-in";

openHelpPage(<PageNotFound />, "Report Page");
