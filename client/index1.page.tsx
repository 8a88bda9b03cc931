/*
 * Opens the password page in its earlier entry edition, with a registration link and a social
 * sign-in button, after resetting the session and storing the deployment's settings.
 */
import { deployment } from "./common/deployment";
import { openPage } from "./common/screen/page";
import { storeEarlierSettings } from "./common/settings";
import { session } from "./common/stores";
import { text } from "./common/texts/labels";
import { SocialButton } from "./pages/sign-in/from-elsewhere/social-button";
import { PasswordPage } from "./pages/sign-in/password-page/password-page";
import { earlierEntryEdition } from "./pages/sign-in/password-page/password-sign-in";

// Must stay first: clearing later would also remove whatever the following steps keep in the
// session.
session.clear();
storeEarlierSettings(deployment.rootUrl);

openPage(
  <PasswordPage
    edition={earlierEntryEdition}
    account={{ page: "pages/registerInviteCode", label: () => text("registerAccount", "Register") }}
    more={() => <SocialButton />}
  />,
);
