import { deployment } from "./common/deployment";
import { openPage } from "./common/page";
import { runSettings } from "./common/settings";
import { AcknowledgementPage } from "./pages/sign-in/acknowledgement-page";

runSettings(deployment);
openPage(<AcknowledgementPage />);
