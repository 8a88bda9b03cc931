import { deployment } from "./common/deployment";
import { hasLinkedPage } from "./common/navigation/linked-page";
import { runSettings } from "./common/settings";
import { countOpenPages, stayUncached } from "./common/signed-in/open-pages";
import { signedInUser } from "./common/signed-in/user";
import { isApplication } from "./common/stores";
import { returnToApplication } from "./pages/sign-in/entry-page/authorization";
import { openEntryPage } from "./pages/sign-in/entry-page/entry-page";
import { startFromPortal } from "./pages/sign-in/entry-page/identity-sign-in";

/** Whether somebody is signed in in this tab or another one. Pages of ours lead here on purpose, and links ask for more. */
async function maySomebodyGoOn() {
  if (location.search) return false;
  if (signedInUser()) return true;
  const isSent = document.referrer.startsWith(location.origin) && !hasLinkedPage();
  return !isSent && (await countOpenPages()) > 0;
}

async function start() {
  // Only the application goes on from an earlier visit.
  const application = isApplication ? await import("./pages/sign-in/entry-page/resume") : undefined;
  if (application?.resumeSession()) return;
  const goesOn = await maySomebodyGoOn();
  // A step back to it leads on to where somebody is signed in, with what was typed there.
  stayUncached();
  runSettings(deployment);
  if (!startFromPortal()) await openEntryPage({ lastName: application?.lastLoginName(), goesOn });
}

if (!returnToApplication()) void start();
