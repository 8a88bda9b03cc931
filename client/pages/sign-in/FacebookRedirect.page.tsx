/*
 * Carries over earlier settings, opens an empty page, and then loads the person's data into the
 * session behind a busy state.
 */
import { socialReturnPath } from "../../../contract/roots";
import { whileBusy } from "../../common/busy";
import { deployment } from "../../common/deployment";
import { openPage } from "../../common/page";
import { keepEarlierSettings } from "../../common/settings";
import { loadUserDataIntoSession } from "./social-return";

keepEarlierSettings(deployment.rootUrl, { services: socialReturnPath });
openPage(null);
void whileBusy(() => loadUserDataIntoSession(deployment));
