/*
 * Gives the password change a page of its own, around the same form that the account page shows in
 * its panel. Where the deployment manages accounts elsewhere, a notice takes the form's place and
 * only the way back remains.
 */
import { deployment } from "../../../common/deployment";
import { currentUser } from "../../../common/signed-in/user";
import { text } from "../../../common/texts/labels";
import { openInnerPage } from "../../../frame/inner-page";
import { Panel } from "../../../parts/list-page";
import { ManagedElsewhere } from "../../../parts/managed-elsewhere";
import { OwnPassword } from "./own-password";
import { useProfile } from "./profile";
import { BackToProfile, ProfilePage } from "./profile-page";

const title = text("default_changepassword", "Change Password");

function ChangePassword() {
  // The current user's login name fills in until the profile is there, or if it never comes, so
  // the form need not wait.
  const loginName = useProfile().data?.user.loginName ?? currentUser().loginName;
  return (
    <ProfilePage title={title} titleId="lblHeaderChangePassword">
      <Panel>
        <input id="txtLoginName" type="hidden" value={loginName} />
        {deployment.managesElsewhere ? (
          <>
            <ManagedElsewhere />
            <BackToProfile />
          </>
        ) : (
          <OwnPassword loginName={loginName} saveId="lblSave" saveLabel={text("default_save", "Save")}>
            <BackToProfile />
          </OwnPassword>
        )}
      </Panel>
    </ProfilePage>
  );
}

openInnerPage(<ChangePassword />, title);
