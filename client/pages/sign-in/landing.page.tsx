import { leaveForSignIn } from "../../common/linked-page";
import { openPage } from "../../common/page";
import { signedInUser } from "../../common/user";
import { LandingPage } from "./landing-page";

if (signedInUser()) openPage(<LandingPage />);
else leaveForSignIn();
