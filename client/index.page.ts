import { deployment } from "./common/deployment";
import { returnToApplication } from "./common/identity";
import { phone } from "./common/phone";
import { runSettings } from "./common/settings";
import { openEntryPage } from "./pages/sign-in/entry-page";
import { startFromPortal } from "./pages/sign-in/identity-sign-in";

async function start() {
  // Browsers keep nothing of an earlier visit, and need none of this.
  const application = phone().platform === "web" ? undefined : await import("./pages/sign-in/resume");
  if (application?.resumeSession()) return;
  runSettings(deployment);
  if (!startFromPortal()) await openEntryPage(application?.keptName());
}

if (!returnToApplication()) void start();
