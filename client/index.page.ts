import { deployment } from "./common/deployment";
import { returnToApplication } from "./common/identity";
import { runSettings } from "./common/settings";
import { openEntryPage } from "./pages/sign-in/entry-page";
import { startFromPortal } from "./pages/sign-in/identity-sign-in";

if (!returnToApplication()) {
  runSettings(deployment);
  if (!startFromPortal()) void openEntryPage();
}
