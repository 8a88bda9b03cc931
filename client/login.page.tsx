/*
 * Opens the password page in its zone edition, for the server remembered in the session or else
 * the deployment's own. Below the form it links to the zone selection and to the account page.
 */
import { deployment } from "./common/deployment";
import { openPage } from "./common/screen/page";
import { storeEarlierSettings } from "./common/settings";
import { session } from "./common/stores";
import { text } from "./common/texts/labels";
import { PasswordPage } from "./pages/sign-in/password-page/password-page";
import { zoneEdition } from "./pages/sign-in/password-page/password-sign-in";

// The zone's own server, where one was chosen; else the one that this page comes from.
const zoneServer = session.get("sessionRootURL") ?? deployment.rootUrl;
storeEarlierSettings(zoneServer, { withRegistration: true });
// Stores the fallback too, so that later readers of this key find a server even when nobody has
// chosen a zone.
session.set("sessionRootURL", zoneServer);

openPage(
  <PasswordPage
    edition={zoneEdition}
    account={{ page: "pages/create-account", label: () => text("login_contactus", "Contact us!") }}
    more={() => (
      <p className="entry-links">
        <a href="zone">{text("zone_selection", "zone selection")}</a>
      </p>
    )}
  />,
);
