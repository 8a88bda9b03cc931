/*
 * Stores the settings with the social return path, then lets loadUserDataIntoSession ask who
 * signed in and lead on from here, shown as busy meanwhile.
 */
import { socialReturnPath } from "../../../../contract/roots";
import { deployment } from "../../../common/deployment";
import { whileBusy } from "../../../common/screen/busy";
import { openPage } from "../../../common/screen/page";
import { storeEarlierSettings } from "../../../common/settings";
import { loadUserDataIntoSession } from "./social-return";

storeEarlierSettings(deployment.rootUrl, { services: socialReturnPath });
openPage(null);
void whileBusy(() => loadUserDataIntoSession(deployment));
