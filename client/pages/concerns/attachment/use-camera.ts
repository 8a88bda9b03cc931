import { useEffect, useEffectEvent } from "react";
import { phone } from "../../../common/phone";
import { forgetDraft, readDraft, writeDraft } from "../../../common/typed/drafts";

/** Holds the draft whose photo is being taken. */
const underWay = "photo";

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
    const picture = await phone().takePicture("camera", inGallery);
    forgetDraft(underWay);
    if (picture) attach(picture);
  };
}
