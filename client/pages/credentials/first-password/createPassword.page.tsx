/*
 * Chooses, once per page load, how the form for a first password is filled. A link in the address
 * comes first, then an account handed over by another page, and last a registration by invite
 * code. Where accounts are managed elsewhere, a link leads to the index page instead.
 */
import { deployment } from "../../../common/deployment";
import { textParameter } from "../../../common/navigation/address";
import { topPage } from "../../../common/navigation/top-page";
import { leaveFor } from "../../../common/screen/busy";
import { session } from "../../../common/stores";
import { text } from "../../../common/texts/labels";
import { suggestLanguage } from "../../sign-in/shared";
import { resumeRegistration } from "../invite-code/hand-over";
import { registrationByKeys, registrationByRecords } from "../invite-code/new-account";
import { requireSessionKeys } from "../steps/session-keys";
import { openFirstStep, openLaterStep } from "../steps/visitor-page";
import { AddedAccount, Invitation } from "./added-account";
import { FirstPassword } from "./first-password";
import { takeAddedAccount } from "./hand-over";

function openRegistration() {
  resumeRegistration();
  // Needs both stored records. Without them the single session keys must do, and the page stops
  // here if those are missing.
  const byRecords = registrationByRecords();
  // The first password needs an accepted invite code and a chosen login name.
  if (!byRecords && !requireSessionKeys("inviteCodeVal", "UserName")) return;
  const account = byRecords ?? registrationByKeys();
  session.set("firstUserName", "");
  openLaterStep(() => (
    <FirstPassword
      account={account}
      isRegistration
      title={text("default_createpassword", "Create Password")}
    />
  ));
}

const invitation = textParameter("invitation");
/**
 * Not called when there is a link, since taking the account also removes it from the session
 * store.
 */
const added = invitation ? undefined : takeAddedAccount();
// The link may be older than the organisation's own identity server.
if (invitation && deployment.managesElsewhere) leaveFor(topPage("index"), "replace");
else if (invitation) {
  suggestLanguage(textParameter("language"));
  openFirstStep(() => <Invitation invitation={invitation} />);
} else if (added) openLaterStep(() => <AddedAccount added={added} />);
else openRegistration();
