import { openPage } from "./common/page";
import { CodeEntryPage } from "./sign-in/code-entry-page";
import { whoSignsIn } from "./sign-in/code-step";

if (whoSignsIn().loginName) openPage(<CodeEntryPage />);
else location.replace("index");
