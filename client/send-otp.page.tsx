import { openPage } from "./common/page";
import { CodeChannelPage } from "./pages/sign-in/code-channel-page";
import { whoSignsIn } from "./pages/sign-in/code-step";

const { emailId, notificationMobile } = whoSignsIn();
if (emailId || notificationMobile) openPage(<CodeChannelPage />);
else location.replace("index");
