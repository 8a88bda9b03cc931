import { useEffect, useEffectEvent } from "react";
import { type Phone, phone } from "../../../common/phone";
import { showError } from "../../../common/screen/dialogs";
import { text } from "../../../common/texts/labels";
import { forgetDraft, readDraft, writeDraft } from "../../../common/typed/drafts";

/** Holds the draft whose photo is being taken. */
const underWay = "photo";

/** Nothing after going back without a picture, and where the phone has none to give: then it says what to do. */
export const takePicture: Phone["takePicture"] = (...choice) =>
  phone()
    .takePicture(...choice)
    .catch((error) => {
      console.log(error);
      const message =
        "The app got no picture. Please check in the phone’s settings that it may use the camera and your photos.";
      void showError(text("attachment_noPicture", message));
      return undefined;
    });

/** Takes a photo. One that Android ended the application for comes when the page with its draft is there again. */
export function useCamera(draft: string, attach: (picture: string) => void, inGallery: boolean) {
  const attachLate = useEffectEvent((picture: string) => {
    forgetDraft(underWay);
    attach(picture);
  });
  useEffect(() => {
    if (readDraft(underWay) === draft) phone().onLatePicture((picture) => attachLate(picture));
  }, [draft]);
  return async () => {
    writeDraft(underWay, draft);
    const picture = await takePicture("camera", inGallery);
    forgetDraft(underWay);
    if (picture) attach(picture);
  };
}
