import { openPage } from "./common/screen/page";
import { ZonePage } from "./pages/sign-in/zone-page";
import { storeDirectorySettings } from "./pages/sign-in/zones";

storeDirectorySettings();
openPage(<ZonePage />);
