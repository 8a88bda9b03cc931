/*
 * Opens the landing page where a user is stored; anybody else is sent to sign in.
 */
import { leaveForSignIn } from "../../common/navigation/linked-page";
import { openPage } from "../../common/screen/page";
import { signedInUser } from "../../common/signed-in/user";
import { LandingPage } from "./landing-page";

if (signedInUser()) openPage(<LandingPage />);
else leaveForSignIn();
