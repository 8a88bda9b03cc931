/*
 * Loads the profile of the signed-in user and saves changes to it. The loaded profile is passed
 * back in for the save, because the request carries both the new values and those they replace. A
 * save ends as stored, refused, or waiting for a code from the new mailbox.
 */
import type { Answer } from "../../../../contract/subjects";
import { save } from "../../../common/request/save";
import { useService } from "../../../common/request/use-service";
import { requestContext } from "../../../common/signed-in/user";
import { text } from "../../../common/texts/labels";
import { wrongPassword } from "../steps/password-texts";
import { showResult } from "../steps/requests";

export type Profile = NonNullable<Answer<"restAdminWsUrl", "loadUserDetailsById">["user"]>;

export function useProfile(onSettled?: (answer?: object) => void) {
  const { userId, languageId } = requestContext();
  return useService(
    "restAdminWsUrl",
    "loadUserDetailsById",
    { userId: String(userId), languageId },
    { onSettled },
  );
}

interface ProfileChange {
  /** Without it the address stays. */
  emailId?: string;
  notificationMobile: string;
  imageData?: string;
  imageFileName?: string;
  poiId?: string;
  regType?: string;
  /** A new address needs it. */
  password?: string;
}

/**
 * "stored", or the mailbox whose code a new address waits for. Nothing after a refusal. All but the wait has been told.
 */
export async function wsSaveUserDetails(
  profile: Profile,
  change: ProfileChange,
  onSettled?: (answer?: object) => void,
) {
  const { userId, clientId } = requestContext();
  // The order matters: `before` is set first and then serves as the default of `emailId`, so an
  // address left out counts as unchanged.
  const [before, { emailId = before, ...more }] = [profile.emailId ?? "", change];
  const request = {
    userName: profile.userName,
    userId: String(userId),
    emailId,
    clientId: String(clientId),
    changeEmailId: before && before !== emailId ? "Y" : "N",
    changeUserName: "N",
    ...more,
    loaded: { emailId: before, notificationMobile: profile.notificationMobile ?? "" },
  };
  const stored = await save("restAdminWsUrl", "updateUserDetails", request, {
    onSettled,
    texts: { 297: wrongPassword() },
    // Only a literal true counts; an answer without `updateResult` is no success.
    isSuccess: (answer) => answer.updateResult === true,
    notify: (message, answer) =>
      showResult(
        answer?.emailIdResult === false
          ? text("editaccount_validationemailid", "Email Id already exists.")
          : message,
      ),
  });
  if (!stored) return undefined;
  // Returns before the success message, since the new address still has to be confirmed. If the
  // answer names no mailbox, the address that was sent stands in.
  if (stored.awaitsCode) return { mailbox: stored.mailbox ?? emailId };
  void showResult(text("editaccount_sucessmessage", "Changes saved successfully!"), "done");
  return "stored";
}
