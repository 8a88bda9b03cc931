/*
 * Shows the one-time code entry if a login name is known, and otherwise leads to the index page.
 */
import { openPage } from "./common/screen/page";
import { CodeEntry } from "./pages/sign-in/one-time-code/code-entry";
import { whoSignsIn } from "./pages/sign-in/one-time-code/code-step";
import { VisitorFrame } from "./pages/sign-in/shared";

// replace() leaves no history entry, so stepping back does not return here.
if (whoSignsIn().loginName) openPage(<VisitorFrame languageMenu="none">{() => <CodeEntry />}</VisitorFrame>);
else location.replace("index");
