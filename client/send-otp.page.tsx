import { openPage } from "./common/page";
import { CodeChannelPage } from "./sign-in/code-channel-page";
import { whoSignsIn } from "./sign-in/code-step";

const { emailId, notificationMobile } = whoSignsIn();
if (emailId || notificationMobile) openPage(<CodeChannelPage />);
else location.replace("index");
