/*
 * Opens the choice of channels for a one-time code when an email id or a mobile number is known.
 */
import { openPage } from "./common/screen/page";
import { CodeChannels } from "./pages/sign-in/one-time-code/code-channels";
import { whoSignsIn } from "./pages/sign-in/one-time-code/code-step";
import { VisitorFrame } from "./pages/sign-in/shared";

const { emailId, notificationMobile } = whoSignsIn();
// With neither there is nobody to send a code to. `replace` keeps this page out of the history, so
// Back does not return to it.
if (emailId || notificationMobile)
  openPage(<VisitorFrame languageMenu="none">{() => <CodeChannels />}</VisitorFrame>);
else location.replace("index");
