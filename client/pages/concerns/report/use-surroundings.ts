/*
 * Gathers what a report needs besides the reporter's own words: the poiId, the position and the
 * notice of the day. The effect starts three independent requests, and each writes its result into
 * one shared object held by a ref. That object is returned itself, so a later reader sees what has
 * arrived by then, and no arrival causes a render.
 */
import { useEffect, useRef } from "react";
import { isMobileDevice, phone } from "../../../common/phone";
import { accepted, callRestWebService } from "../../../common/request";
import { attempt } from "../../../common/request/attempts";
import { requestContext } from "../../../common/signed-in/user";
import { isApplication } from "../../../common/stores";
import { readNotice } from "./report-sent";

export interface Surroundings {
  poiId: string;
  latitude: string;
  longitude: string;
  /** Of the day: shown when a report has arrived. */
  notice?: Promise<Node | undefined>;
}

/** What travels with a report and is asked for when the screen opens. What does not come is left out. */
export function useSurroundings(locatesBrowsers: boolean) {
  // These values are sent if nothing better arrives.
  const known = useRef<Surroundings>({ poiId: "", latitude: "0", longitude: "0" });
  useEffect(() => {
    const { userId, clientId, projectId, languageId } = requestContext();
    const stay = { onLoss: "stay" } as const;
    void attempt(async () => {
      const own = { userId, projectId, clientId };
      const { pois = [] } = await callRestWebService(
        "restVoxtrelWsUrl",
        "loadPoiDetailsByLoginUser",
        own,
        stay,
      );
      // Taken over only when there is exactly one. With none or with several, poiId stays "".
      if (pois.length === 1) known.current.poiId = String(pois[0]?.poiId);
    });
    const notice = { projectId: Number(projectId), languageId: Number(languageId), userId: Number(userId) };
    // The promise itself is stored, so a report can be sent while the notice is under way. The
    // catch turns a failure into undefined, which spares whoever waits for it a rejection.
    known.current.notice = callRestWebService(
      "restHolidayNoticeWsUrl",
      "getHolidayMessageDetail",
      notice,
      stay,
    )
      .then((answer) => (accepted(answer) ? readNotice(answer.holidayMessage.message) : undefined))
      .catch((error) => void console.log(error));
    // The application goes on to ask for the position. A browser does so only if the kind wants it
    // and the device is not a mobile one.
    if (!isApplication && (!locatesBrowsers || isMobileDevice())) return;
    phone()
      .position()
      .then(({ latitude, longitude }) => {
        Object.assign(known.current, { latitude: String(latitude), longitude: String(longitude) });
      })
      .catch(({ code, message }) => console.log(code, message));
  }, [locatesBrowsers]);
  return known.current;
}
