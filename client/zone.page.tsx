/*
 * Stores the directory settings, then opens the page on which a zone is chosen.
 */
import { openPage } from "./common/screen/page";
import { ZonePage } from "./pages/sign-in/zone/zone-page";
import { storeDirectorySettings } from "./pages/sign-in/zone/zones";

storeDirectorySettings();
openPage(<ZonePage />);
