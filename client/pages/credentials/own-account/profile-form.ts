import { useEffect, useState } from "react";
import { isPhoneNumber, maskedNumber, phoneSigns } from "../../../../contract/contact-rules";
import { trackOutcome } from "../../../common/analytics";
import { whileBusy } from "../../../common/busy";
import { text, textUnlessEnglish } from "../../../common/labels";
import { session } from "../../../common/stores";
import { currentUser } from "../../../common/user";
import { IsValidEmail } from "../../../common/validators";
import { asBase64, encodePicture, wireName } from "../../../parts/encode-attachment";
import { showResult } from "../steps/requests";
import { type Profile, wsSaveUserDetails } from "./profile";
import { pictureOnly } from "./profile-picture";

/** The menu of this page shows it at once, that of later pages by the stored user. */
function showAsAvatar(poiimagepath: string) {
  session.write("USERINFO", { ...currentUser(), poiimagepath });
  document.getElementById("myuser")?.setAttribute("src", poiimagepath);
}

/** Every page loads the picture again, for the menu. */
const longestSide = 320;

/** Nothing where the file turns out to be no picture. */
async function pictureFields(file?: File) {
  if (!file) return { imageData: "", imageFileName: "null" };
  const imageData = await whileBusy(() => encodePicture(file, longestSide).then(asBase64)).catch(
    () => undefined,
  );
  return imageData ? { imageData, imageFileName: wireName(file.name, file.type) } : undefined;
}

type Messages = Partial<Record<"loginName" | "emailId" | "number", string>>;

export function useProfileForm(profile: Profile) {
  const emailId = profile.emailId ?? "";
  const picture =
    profile.poiimagepath && profile.poiimagepath !== "no-image.png" ? profile.poiimagepath : undefined;
  const [number, setNumber] = useState(profile.notificationMobile ?? "");
  const [file, setFile] = useState<File>();
  const [canUpdate, setCanUpdate] = useState(false);
  const [messages, setMessages] = useState<Messages>({});
  useEffect(() => void (picture && showAsAvatar(picture)), [picture]);

  function judge(field: keyof Messages, isValid: boolean, message: string) {
    setMessages((before) => ({ ...before, [field]: isValid ? "" : message }));
    // A valid address does not let half a number through.
    setCanUpdate(isValid && (field === "number" || !messages.number));
  }

  async function saveUserDetails() {
    if (!emailId) return showResult(textUnlessEnglish("default_validemailid", "Please Enter Email Id."));
    if (!IsValidEmail(emailId)) return showResult(textUnlessEnglish("emailValidate", "Enter Valid Email Id"));
    const sentPicture = await pictureFields(file);
    if (!sentPicture) {
      setFile(undefined);
      return showResult(pictureOnly());
    }
    const { poiId, regType } = currentUser();
    const change = { emailId, notificationMobile: number, ...sentPicture, poiId: String(poiId), regType };
    const result = await wsSaveUserDetails(profile, change, {
      prevEmail: emailId,
      reload: true,
      onSettled: trackOutcome("profilePageUpdateProfile"),
      onTaken: (field, message) => setMessages({ [field]: message }),
    });
    if (result) setFile(undefined);
  }

  return {
    emailId,
    picture,
    number,
    file,
    canUpdate,
    messages,
    saveUserDetails,
    checkEmail: () =>
      judge(
        "emailId",
        IsValidEmail(emailId),
        text("createaccount_validemailid", "Please enter valid email id."),
      ),
    /** The mask moves the caret, so it waits until somebody types at the end again. */
    changeNumber(typed: string, isAtEnd: boolean) {
      const mask = text("account_national_phone_masking_formate", "(999) 999-9999");
      const changed = isAtEnd ? maskedNumber(typed, mask) : phoneSigns(typed);
      setNumber(changed);
      judge(
        "number",
        isPhoneNumber(changed) && (changed.startsWith("+") || changed.replace(/\D/g, "").length >= 10),
        text(
          "credentials_tenDigits",
          "Please enter 10 digits, or the number with its country code, such as +1.",
        ),
      );
    },
    chooseFile(chosen?: File) {
      setFile(chosen);
      // Half a number is not saved along with a picture.
      setCanUpdate(!messages.number);
    },
  };
}
