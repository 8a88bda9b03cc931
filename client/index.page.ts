import { deployment } from "./common/deployment";
import { runSettings } from "./common/settings";
import { openEntryPage } from "./sign-in/entry-page";
import { startFromPortal } from "./sign-in/identity-sign-in";

runSettings(deployment);
if (!startFromPortal()) void openEntryPage();
