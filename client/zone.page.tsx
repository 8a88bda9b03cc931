import { openPage } from "./common/page";
import { ZonePage } from "./sign-in/zone-page";
import { keepDirectorySettings } from "./sign-in/zones";

keepDirectorySettings();
openPage(<ZonePage />);
