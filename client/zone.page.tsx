import { openPage } from "./common/screen/page";
import { ZonePage } from "./pages/sign-in/zone-page";
import { keepDirectorySettings } from "./pages/sign-in/zones";

keepDirectorySettings();
openPage(<ZonePage />);
