import { openPage } from "./common/page";
import { CodeEntryPage } from "./pages/sign-in/code-entry-page";
import { whoSignsIn } from "./pages/sign-in/code-step";

if (whoSignsIn().loginName) openPage(<CodeEntryPage />);
else location.replace("index");
