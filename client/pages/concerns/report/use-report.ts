/*
 * Holds the state of one report and carries it from typing to sending. useReportForm keeps the
 * draft, the type, the attachment and the undo; useReport adds the lists and the surroundings. On
 * sending, firstMissing looks for a gap, then post builds the request inside attemptSave. An
 * accepted answer clears the form before the thanks are shown; a refusal keeps it, shows the
 * reason and loads the lists again.
 */
import { useState } from "react";
import { maxLength } from "../../../../contract/limits";
import { tracked } from "../../../common/analytics";
import { accepted, callRestWebService, reasonOf } from "../../../common/request";
import { attemptSave } from "../../../common/request/attempts";
import { showError } from "../../../common/screen/dialogs";
import { contextWithLanguage, currentUser } from "../../../common/signed-in/user";
import { text } from "../../../common/texts/labels";
import { forgetDraft } from "../../../common/typed/drafts";
import { useDraft } from "../../../common/typed/use-draft";
import { tooLong } from "../../../parts/form/long-text";
import { none } from "../../../parts/form/options";
import { longerAsDocument } from "../attachment/attachment-field";
import { sendingKey } from "../attachment/draft-file";
import type { Attachment } from "../attachment/use-attachment";
import { useAttachment } from "../attachment/use-attachment";
import type { CategoryType, ReportKind } from "./report-kinds";
import { showSent } from "./report-sent";
import { useLists } from "./use-lists";
import type { Surroundings } from "./use-surroundings";
import { useSurroundings } from "./use-surroundings";

/**
 * The empty form, which is also what clear() writes back. With isNamed false, a kind that allows
 * anonymity starts out anonymous.
 */
const nothing = { categoryId: none, locationId: none, details: "", isNamed: false };
type ReportForm = typeof nothing;
type Lists = ReturnType<typeof useLists>;

/**
 * Joins form, attachment and surroundings into one request. The surroundings are unpacked on each
 * call, so a position that came after the screen opened is still used.
 */
async function post(
  form: ReportForm,
  isAnonymous: boolean,
  attachment: Attachment,
  { poiId, latitude, longitude }: Surroundings,
) {
  // The details travel percent-encoded: "50% off" becomes "50%25%20off". The attachment's fields
  // are awaited before the request starts.
  const report = {
    poiId,
    appCommentId: "0",
    commentText: encodeURIComponent(form.details),
    ...(await attachment.encode()),
    ...contextWithLanguage(),
    anonymusFlag: isAnonymous ? ("A" as const) : ("O" as const),
    categoryId: form.categoryId,
    incidentLocationId: form.locationId,
    latitude,
    longitude,
    regType: currentUser().regType,
  };
  const request = callRestWebService("restVoxtrelWsUrl", "savePoiComment", report, {
    // The place is found anew for each try.
    once: sendingKey(attachment.draft),
  });
  return tracked("incidentPageSaveIncident", request);
}

/** The first field that is missing, and the message that asks for it. */
function firstMissing(
  form: ReportForm,
  { categories, locations }: Lists,
  hasAttachment: boolean,
): [field: string, message: string] | undefined {
  // A choice may have been taken off its list since.
  const isOpen = ({ answer }: { answer?: { id: number }[] }, chosen: string) =>
    chosen === none || answer?.every(({ id }) => String(id) !== chosen);
  // A list without an answer lets any earlier choice pass, since there is nothing to check it
  // against. With ids 3 and 7, "7" passes and "9" counts as missing; an empty list lets no choice
  // pass.
  if (isOpen(categories, form.categoryId))
    return ["selCategory", text("voxtrel_categoryvalidationmsg", "Please select category")];
  if (isOpen(locations, form.locationId))
    return ["selIncidentLocationId", text("voxtrel_locationvalidationmsg", "Please select location")];
  // Length is checked before the attachment is considered, so a file does not excuse a text that
  // is too long.
  const fault = tooLong(form.details, maxLength.writing);
  if (fault) return ["commentText", `${fault} ${longerAsDocument()}`];
  if (form.details.trim() || hasAttachment) return undefined;
  return [
    "commentText",
    text("default_voxtrelvalidationmsg", "Select the image / pdf or enter comment text"),
  ];
}

/** What the reporter has entered, and the ways to clear it. */
function useReportForm(kind: ReportKind, categories: Lists["categories"]) {
  const [form, setForm] = useDraft(kind.draft, nothing);
  const [chosenType, setType] = useState<CategoryType>();
  // A kind that does not offer anonymity is never anonymous, whatever its draft says.
  const isAnonymous = kind.mayBeAnonymous && !form.isNamed;
  const setAnonymous = (wanted: boolean) => setForm((before) => ({ ...before, isNamed: !wanted }));
  /** Brings back what was cleared last, until new words are written. */
  const [undo, setUndo] = useState<{ run(): void }>();
  const attachment = useAttachment(kind.draft, showError);
  const category = categories.answer?.find(({ id }) => String(id) === form.categoryId);
  // A type picked by hand wins, then that of the chosen category, then the kind's default. With
  // nothing picked and a "Positive" category chosen, the result is "Positive"; without the
  // category, an incident is "Negative".
  const type = chosenType ?? category?.categoryType ?? (kind.hasTypes ? "Negative" : "Positive");
  const change = (more: Partial<ReportForm>) => {
    setForm((before) => ({ ...before, ...more }));
    // Blank details keep the undo, so clear() and a new choice from a list do not discard it.
    if (more.details?.trim()) setUndo(undefined);
  };

  function clear() {
    change(nothing);
    // Pins the type shown now. Otherwise a type that came from the category would fall back to the
    // default once the category is cleared.
    setType(type);
    attachment.remove();
  }

  function reset() {
    // The draft and the attachment go before the reload, or the fresh page could start with them
    // again.
    if (kind.resetReloads) {
      forgetDraft(kind.draft);
      attachment.remove();
      return location.reload();
    }
    // Kept for run(), because clear() removes the attachment.
    const { chosen } = attachment;
    clear();
    // A second press finds no new words, and leaves the first one's "Undo".
    if (!form.details.trim() && (undo || !chosen)) return;
    // Works on the values from the render in which reset was pressed, so it puts back the form and
    // the type as they were then.
    const run = () => {
      change(form);
      setType(chosenType);
      // Needed when only an attachment was cleared: change() leaves the undo in place if the
      // restored details are blank.
      setUndo(undefined);
      // An entry with a File is chosen anew; one without is handed back as it stands.
      if (chosen?.file) void attachment.choose(chosen.file);
      else if (chosen) void attachment.take(chosen);
      // The pressed button goes.
      document.getElementById("commentText")?.focus();
    };
    setUndo({ run });
  }

  return { form, change, type, setType, isAnonymous, setAnonymous, attachment, clear, reset, undo };
}

export function useReport(kind: ReportKind) {
  const { categories, locations } = useLists();
  const surroundings = useSurroundings(kind.locatesBrowsers);
  // clear stays inside this hook; the screen gets reset, which offers an undo.
  const { clear, ...entered } = useReportForm(kind, categories);
  const { form, change, isAnonymous, attachment } = entered;

  async function send() {
    const [field, message] = firstMissing(form, { categories, locations }, Boolean(attachment.chosen)) ?? [];
    if (field && message) {
      // Details made of blanks alone are emptied, so that the field really is empty when the
      // message asks for it.
      if (!form.details.trim()) change({ details: "" });
      await showError(message);
      return document.getElementById(field)?.focus();
    }
    const answer = await attemptSave(() => post(form, isAnonymous, attachment, surroundings));
    // Without an answer the form stays filled for another try.
    if (!answer) return;
    if (accepted(answer)) {
      // Cleared before the dialog opens, so somebody who closes it without its button finds an
      // empty form.
      clear();
      return showSent(surroundings.notice, kind.noticeOnOwnLine);
    }
    const failed = text("default_postnotsucess", "The report is not sent");
    void showError([failed, reasonOf(answer)].filter(Boolean).join("\n\n"));
    // What was chosen may have been taken off the lists since.
    void categories.load();
    void locations.load();
  }

  return { ...entered, categories, locations, send };
}

export type Report = ReturnType<typeof useReport>;
