import { useEffect, useState } from "react";
import {
  digitsOf,
  hasCountryCode,
  isPhoneNumber,
  maskedNumber,
  phoneSigns,
} from "../../../../contract/contact-rules";
import { trackOutcome } from "../../../common/analytics";
import { whileBusy } from "../../../common/screen/busy";
import { currentUser } from "../../../common/signed-in/user";
import { session } from "../../../common/stores";
import { text } from "../../../common/texts/labels";
import { asBase64, encodePicture, wireName } from "../../../parts/encode-attachment";
import { showResult } from "../steps/requests";
import { type Profile, wsSaveUserDetails } from "./profile";
import { pictureOnly } from "./profile-picture";
import { useTyped } from "./use-typed";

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

const isWhole = (number: string) =>
  isPhoneNumber(number) && (hasCountryCode(number) || digitsOf(number).length >= 10);

export function useProfileForm(profile: Profile) {
  const picture = profile.poiimagepath === "no-image.png" ? undefined : profile.poiimagepath || undefined;
  const stored = profile.notificationMobile ?? "";
  const { text: number, ...typed } = useTyped(stored);
  const [file, setFile] = useState<File>();
  useEffect(() => void (picture && showAsAvatar(picture)), [picture]);
  const isChanged = number !== stored;
  const hasChanges = isChanged || file !== undefined;
  const isValid = !isChanged || isWhole(number);

  /** True once it is stored. */
  async function saveUserDetails() {
    const sentPicture = await pictureFields(file);
    if (!sentPicture) {
      setFile(undefined);
      void showResult(pictureOnly());
      return false;
    }
    const { poiId, regType } = currentUser();
    const change = { notificationMobile: number, ...sentPicture, poiId: String(poiId), regType };
    const track = trackOutcome("profilePageUpdateProfile");
    if (!(await wsSaveUserDetails(profile, change, track))) return false;
    setFile(undefined);
    typed.markSaved();
    return true;
  }

  return {
    picture,
    number,
    file,
    setFile,
    hasChanges,
    canUpdate: isValid && hasChanges,
    fault: isValid
      ? undefined
      : text(
          "credentials_tenDigits",
          "Please enter 10 digits, or the number with its country code, such as +1.",
        ),
    saveUserDetails,
    /** What is not stored must not stay there as if it were. */
    discard() {
      typed.discard();
      setFile(undefined);
    },
    setNumber: typed.type,
    /** The mask moves the caret, so it waits until somebody types at the end again. */
    asNumber(typed: string, isAtEnd: boolean) {
      const mask = text("account_national_phone_masking_formate", "(999) 999-9999");
      return isAtEnd ? maskedNumber(typed, mask) : phoneSigns(typed);
    },
  };
}
