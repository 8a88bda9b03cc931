import { deployment } from "./common/deployment";
import { runSettings } from "./common/settings";
import { openEntryPage } from "./pages/sign-in/entry-page";
import { startFromPortal } from "./pages/sign-in/identity-sign-in";

runSettings(deployment);
if (!startFromPortal()) void openEntryPage();
