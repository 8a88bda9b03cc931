import type { Answer } from "../../../../contract/subjects";
import { text } from "../../../common/labels";
import { save } from "../../../common/request/save";
import { useService } from "../../../common/request/use-service";
import { requestContext } from "../../../common/user";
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
  emailId: string;
  notificationMobile: string;
  imageData?: string;
  imageFileName?: string;
  poiId?: string;
  regType?: string;
  /** A new address needs it. */
  password?: string;
}

interface Options {
  prevEmail: string;
  reload: boolean;
  onSettled?(answer?: object): void;
  /** Shows that the login name or the address is somebody else's. */
  onTaken(field: "loginName" | "emailId", message: string): void;
}

const isFalse = (result: unknown) => String(result) === "false";

/**
 * "stored", or the mailbox whose code a new address waits for. Nothing after a refusal. All but the wait has been told.
 */
export async function wsSaveUserDetails(profile: Profile, change: ProfileChange, options: Options) {
  const { userId, clientId } = requestContext();
  const { emailId, notificationMobile, ...picture } = change;
  const request = {
    userName: profile.userName,
    userId: String(userId),
    emailId,
    notificationMobile,
    clientId: String(clientId),
    changeEmailId: options.prevEmail && options.prevEmail !== emailId ? "Y" : "N",
    changeUserName: "N",
    ...picture,
  };
  const stored = await save("restAdminWsUrl", "updateUserDetails", request, {
    reload: options.reload,
    onSettled: options.onSettled,
    texts: { 297: wrongPassword() },
    isSuccess: (answer) => String(answer.updateResult) === "true",
    notify(message, answer) {
      if (isFalse(answer?.userNameResult))
        options.onTaken("loginName", text("editaccount_validationloginname", "Login Name already exists"));
      else if (isFalse(answer?.emailIdResult))
        options.onTaken("emailId", text("editaccount_validationemailid", "Email Id already exists."));
      else void showResult(message);
    },
  });
  if (!stored) return undefined;
  if (stored.awaitsCode) return { mailbox: stored.mailbox ?? emailId };
  void showResult(text("editaccount_sucessmessage", "Changes saved successfully!"), "done");
  return "stored";
}
