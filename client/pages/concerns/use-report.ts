/*
 * Keeps everything about one report in a single hook: the draft, the type, anonymity, the
 * attachment, the undo and the sending flag. send() asks missing() for a gap, then runs post()
 * while the page is busy. An accepted answer clears the form and shows the thanks; another answer
 * keeps the form, shows the reason and loads the lists again. The surroundings arrive on their own
 * in a ref and are read at the moment of sending.
 */
import { useEffect, useRef, useState } from "react";
import { tracked } from "../../common/analytics/requests";
import { whileBusy } from "../../common/busy";
import { showDialog } from "../../common/dialogs";
import { forgetDraft } from "../../common/drafts";
import { text } from "../../common/labels";
import { isMobileDevice, phone } from "../../common/phone";
import { accepted, callRestWebService, reasonOf } from "../../common/request";
import { attempt } from "../../common/request/attempts";
import { useDraft } from "../../common/use-draft";
import { currentUser, requestContext } from "../../common/user";
import type { CategoryType, ReportKind } from "./report-kinds";
import { readNotice, showSent } from "./report-sent";
import { useAttachment } from "./use-attachment";
import { useLists } from "./use-lists";

/** The value of a list's first entry, which asks for a choice. */
export const noChoice = "-1";

const showError = (message: string) =>
  showDialog({ id: "account-modal-error", textId: "lblMsgSendError", mark: "alert", message });

interface Surroundings {
  poiId: string;
  latitude: string;
  longitude: string;
  /** Of the day: shown when a report has arrived. */
  notice?: Node;
}

/** What travels with a report and is asked for when the screen opens. What does not come is left out. */
function useSurroundings(locatesBrowsers: boolean) {
  // A ref, so arrivals cause no render; callers hold this same object and find the newest values
  // in it.
  const known = useRef<Surroundings>({ poiId: "", latitude: "0", longitude: "0" });
  useEffect(() => {
    const { userId, clientId, projectId, languageId } = requestContext();
    const quiet = { onLoss: "stay" } as const;
    void attempt(async () => {
      const own = { userId, projectId, clientId };
      const { pois = [] } = await callRestWebService(
        "restVoxtrelWsUrl",
        "loadPoiDetailsByLoginUser",
        own,
        quiet,
      );
      // With none or with several the choice would be unclear, so poiId stays "".
      if (pois.length === 1) known.current.poiId = String(pois[0]?.poiId);
    });
    const notice = { projectId: Number(projectId), languageId: Number(languageId), userId: Number(userId) };
    callRestWebService("restHolidayNoticeWsUrl", "getHolidayMessageDetail", notice, quiet)
      .then(async (answer) => {
        // Stored only once it has been read. A report accepted earlier than that is thanked
        // without a notice.
        if (accepted(answer)) known.current.notice = await readNotice(answer.holidayMessage.message);
      })
      .catch(console.log);
    // On the web the position is asked for only if the kind wants it and the device is not mobile;
    // other platforms go straight on.
    if (phone().platform === "web" && !(locatesBrowsers && !isMobileDevice())) return;
    phone()
      .position()
      .then(({ latitude, longitude }) => {
        Object.assign(known.current, { latitude: String(latitude), longitude: String(longitude) });
      })
      .catch(({ code, message }) => console.log(code, message));
  }, [locatesBrowsers]);
  return known.current;
}

/**
 * Serves as the first draft and as the cleared form. Ids are kept as strings, hence the String(id)
 * wherever they are compared with a list.
 */
const nothing = { categoryId: noChoice, locationId: noChoice, details: "" };
type ReportForm = typeof nothing;

export function useReport(kind: ReportKind) {
  const [form, setForm] = useDraft(kind.draft, nothing);
  const [chosenType, setType] = useState<CategoryType>();
  /** Not part of the draft: whoever comes back is unknown again, and has to say otherwise again. */
  const [isAnonymous, setAnonymous] = useState(kind.mayBeAnonymous);
  /** Brings back what was cleared last, as long as nothing new stands there. */
  const [undo, setUndo] = useState<{ run(): void }>();
  const [isSending, setSending] = useState(false);
  const { categories, locations } = useLists();
  const surroundings = useSurroundings(kind.locatesBrowsers);
  const attachment = useAttachment(showError);
  const category = categories.entries?.find(({ id }) => String(id) === form.categoryId);
  // A type picked by hand comes first, then the chosen category's, then the default: an incident
  // with nothing chosen is "Negative", a kind without types "Positive".
  const type = chosenType ?? category?.categoryType ?? (kind.hasTypes ? "Negative" : "Positive");
  // Any change drops the undo, because restoring the old form would overwrite what was just
  // entered.
  const change = (more: Partial<ReportForm>) => {
    setForm((before) => ({ ...before, ...more }));
    setUndo(undefined);
  };

  /** What is missing: its field and the message that asks for it. */
  function missing(): [field: string, message: string] | undefined {
    // A choice may have been taken off its list since.
    const isOpen = ({ entries }: { entries?: { id: number }[] }, chosen: string) =>
      chosen === noChoice || entries?.every(({ id }) => String(id) !== chosen);
    // A list that has not come cannot refute a choice, so a category from the draft passes. If the
    // list holds 3 and 7, "9" counts as missing.
    if (isOpen(categories, form.categoryId))
      return ["selCategory", text("voxtrel_categoryvalidationmsg", "Please select category")];
    if (isOpen(locations, form.locationId))
      return ["selIncidentLocationId", text("voxtrel_locationvalidationmsg", "Please select location")];
    if (form.details.trim() || attachment.chosen) return undefined;
    // Reached with blank details and no attachment; blanks are taken out so that the field is
    // empty when it gets the focus.
    change({ details: "" });
    const either = "Please select image or enter the comment text";
    return ["commentText", text("default_voxtrelvalidationmsg", either)];
  }

  // Empties the form after sending and on reset. It drops the undo through change(), so reset()
  // has to set a new one afterwards.
  function clear() {
    change(nothing);
    // Fixes the type on show, which would otherwise jump to the default when the category that
    // supplied it is cleared.
    setType(type);
    setAnonymous(kind.mayBeAnonymous);
    attachment.remove();
  }

  function reset() {
    if (kind.resetReloads) {
      // Without this the reloaded page would fill itself from the draft again.
      forgetDraft(kind.draft);
      return location.reload();
    }
    // Taken before clear() removes the attachment. The File is enough, since choose() makes the
    // preview and the content anew.
    const file = attachment.chosen?.file;
    clear();
    // No undo is offered if there were neither words nor a file; a lost choice from a list does
    // not count.
    if (!form.details.trim() && !file) return;
    // Restores the form and the anonymity from the render in which reset was pressed. change()
    // drops the undo at the same time, and choose() ignores an undefined file.
    const run = () => {
      change(form);
      setAnonymous(isAnonymous);
      void attachment.choose(file);
    };
    setUndo({ run });
  }

  // Builds the request from the current form. Waiting for encode() matters because the attachment
  // may still be turning into Base64.
  async function post() {
    const { userId, projectId, clientId, languageId } = requestContext();
    const { poiId, latitude, longitude } = surroundings;
    // Details are percent-encoded, so "a & b" travels as "a%20%26%20b". An empty languageId is
    // sent as "1".
    const report = {
      poiId,
      appCommentId: "0",
      commentText: encodeURIComponent(form.details),
      ...(await attachment.encode()),
      userId: String(userId),
      projectId,
      clientId: String(clientId),
      anonymusFlag: isAnonymous ? ("A" as const) : ("O" as const),
      categoryId: form.categoryId,
      incidentLocationId: form.locationId,
      languageId: languageId || "1",
      latitude,
      longitude,
      regType: currentUser().regType,
    };
    const request = callRestWebService("restVoxtrelWsUrl", "savePoiComment", report, { onLoss: "stay" });
    return tracked("incidentPageSaveIncident", request);
  }

  async function send() {
    // Ignores a press while an earlier report is on its way.
    if (isSending) return;
    const problem = missing();
    if (problem) {
      // The focus moves after the message has been dealt with, to the field whose id missing()
      // returned.
      await showError(problem[1]);
      return document.getElementById(problem[0])?.focus();
    }
    setSending(true);
    // The flag is lowered in finally, so the form can be sent again after a failure too.
    const answer = await whileBusy(() => attempt(post)).finally(() => setSending(false));
    // No answer, or a 401 as number or string, ends here without a further message, and the form
    // keeps its contents.
    if (!answer || Number(answer.responseCode) === 401) return;
    if (accepted(answer)) {
      // Comes before the thanks, so the form behind the dialog is already empty.
      clear();
      return showSent(surroundings.notice, kind.noticeOnOwnLine);
    }
    const failed = text("default_postnotsucess", "Comment not posted successfully");
    // An empty reason is filtered out, which leaves the first sentence without trailing blank
    // lines.
    void showError([failed, reasonOf(answer)].filter(Boolean).join("\n\n"));
    // What was chosen may have been taken off the lists since.
    void categories.reload();
    void locations.reload();
  }

  return {
    form,
    change,
    type,
    setType,
    isAnonymous,
    setAnonymous,
    categories,
    locations,
    attachment,
    send,
    isSending,
    reset,
    undo,
  };
}

export type Report = ReturnType<typeof useReport>;
