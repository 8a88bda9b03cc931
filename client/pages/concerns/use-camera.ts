import { useEffect, useEffectEvent } from "react";
import { phone } from "../../common/phone";

/** Takes a photo. One that Android ended the application for comes when the page is there again. */
export function useCamera(attach: (picture: string) => void, isKept: boolean) {
  const attachLate = useEffectEvent(attach);
  useEffect(() => phone().onLatePicture((picture) => attachLate(picture)), []);
  return async () => {
    const picture = await phone().takePicture("camera", isKept);
    if (picture) attach(picture);
  };
}
