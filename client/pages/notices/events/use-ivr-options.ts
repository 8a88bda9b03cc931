/*
 * Keeps the editable rows of an event's IVR options in step with what is stored. Loaded options
 * become rows that remember their original, edits go through one function, and saving sends only
 * rows that differ from it. Adding a row first saves the last one, and deleting a stored row goes
 * to the service before it leaves the screen. The parent candidates come from a second query,
 * reloaded after each attempt to save and each stored deletion.
 */
import { useEffect, useState } from "react";
import { asOperation } from "../../../common/request/answer-texts";
import { save } from "../../../common/request/save";
import { useService } from "../../../common/request/use-service";
import { confirm, confirmation, onShowMsgDialog, showDialog } from "../../../common/screen/dialogs";
import { contextAsNumbers } from "../../../common/signed-in/user";
import {
  blankRow,
  depthOf,
  faultOf,
  type IvrRow,
  isChanged,
  parentOf,
  sentOption,
  withoutRow,
} from "./ivr-rows";

const root = "restEventNotifyWsUrl";
/**
 * The editor always has a first row to type into, already set to "N".
 */
const orBlank = (rows: IvrRow[]) => (rows.length > 0 ? rows : [blankRow(true)]);

/**
 * Leaves before out of the row and sends it separately as loaded, which stays undefined for an
 * option that was never stored.
 */
const saveRequest = (eventId: number, { before, ...row }: IvrRow) => ({
  ...contextAsNumbers(),
  ivrOption: sentOption(row, eventId),
  loaded: before && { ivrOption: sentOption(before, eventId) },
});

/** The rows of the IVR editor and what its buttons do. No change reloads the page's lists: that would reset the event editor. */
export function useIvrOptions(eventId: number) {
  const body = { ...contextAsNumbers(), eventId };
  const stored = useService(root, "getIvrOptionsForEvent", body, asOperation("getIvrOptionsForEvent"));
  const candidates = useService(
    root,
    "getIVRResolutionOptions",
    body,
    asOperation("getIVRResolutionOptions"),
  );
  const [rows, setRows] = useState(orBlank([]));
  const [isSaved, setSaved] = useState(false);
  useEffect(
    () => setRows(orBlank((stored.data?.ivrOption ?? []).map((row) => ({ ...row, before: row })))),
    [stored.data],
  );
  // Any edit withdraws the note that all is saved. The update works on the latest rows, so several
  // calls in a row don't overwrite each other.
  const change = (at: number, values: Partial<IvrRow>) => {
    setSaved(false);
    setRows((now) => now.map((row, i) => (i === at ? { ...row, ...values } : row)));
  };

  /** Stores what was changed in the chosen rows. A refused one is told at the end and keeps none of the others back. */
  async function saveIVROptions(choose: (all: IvrRow[]) => IvrRow[]) {
    // Trimming comes before the check, so a name of spaces counts as empty and "A " as a duplicate
    // of "A".
    const trimmed = rows.map((row) => ({ ...row, resolutionName: row.resolutionName.trim() }));
    setRows(trimmed);
    const fault = faultOf(trimmed);
    if (fault) return void onShowMsgDialog(fault);
    const refusals: string[] = [];
    let areSaved = true;
    // Parents first, so that no step on the way is a circle.
    const changed = choose(trimmed).filter(isChanged);
    // filter returned a new array, so sorting it leaves trimmed in screen order, which the index
    // lookup below depends on. faultOf has ruled out circles, so the depths are finite: A at 0 is
    // sent before B under A at 1.
    for (const row of changed.sort((a, b) => depthOf(a, trimmed) - depthOf(b, trimmed))) {
      let isAnswered = false;
      const answer = await save(root, "saveIvrOptionForEvent", saveRequest(eventId, row), {
        reload: false,
        notify: (message) => refusals.push(`${row.resolutionName}: ${message}`),
        onSettled: (settled) => {
          isAnswered = Boolean(settled);
        },
      });
      // The id from the answer makes a new option a stored one, so the next save updates it.
      const saved = answer && { ...row, resolutionId: answer.resolutionId, isUnsettled: false };
      // A failed row is marked unsettled, which makes isChanged true for it even if its fields are
      // put back, so it is sent again.
      change(trimmed.indexOf(row), saved ? { ...saved, before: saved } : { isUnsettled: true });
      if (!saved) areSaved = false;
      // Without an answer the remaining rows are not tried; a refusal that was answered lets the
      // loop go on.
      if (!isAnswered) break;
    }
    if (refusals.length > 0) void onShowMsgDialog(refusals.join("\n"));
    // Runs after failures too, since some of the rows may have been stored.
    candidates.reload();
    return areSaved;
  }

  // All rows are checked but only the last is sent, so edits further up stay unsaved. The blank
  // row appears only after a success.
  async function add() {
    if (await saveIVROptions((all) => all.slice(-1))) setRows((now) => [...now, blankRow(false)]);
  }

  // The note is set after saving, because storing each row goes through change, which clears it.
  async function onUpdateIVR() {
    if (await confirm(confirmation("Do you want to update the IVR Options ", "updateIVRConfirmMsg")))
      setSaved((await saveIVROptions((all) => all)) === true);
  }

  // No choice becomes index -1, which finds no row and leads to the notice. The result is true
  // only if a row was removed.
  async function deleteIVR(at: number | undefined) {
    const row = rows[at ?? -1];
    if (!row) {
      const note = confirmation(
        "Please select the radio button for deleting the IVR Option",
        "deleteIVRConfirmMsg",
      );
      return void showDialog({ ...note, buttons: { cancel: "Cancel", ok: "OK" } });
    }
    if (!(await confirm(confirmation("Are you sure you want to Delete the IVR", "deleteIVRConfirmMsg"))))
      return;
    const { resolutionId } = row;
    // An id of 0 needs no request. It must also skip the child check, where it would match every
    // other top-level row.
    if (resolutionId) {
      if (rows.some((other) => other !== row && parentOf(other) === resolutionId))
        return void showDialog(confirmation("Unable to delete. Child record exists.", "deleteParentIVRMsg"));
      const options = { reload: false, ...asOperation("deleteIvrOptionForEvent") };
      if (
        !(await save(
          root,
          "deleteIvrOptionForEvent",
          { ...contextAsNumbers(), ivrOption: { resolutionId } },
          options,
        ))
      )
        return;
      candidates.reload();
    }
    setRows((now) => withoutRow(now, at));
    return true;
  }

  return { stored, candidates, rows, isSaved, change, add, onUpdateIVR, deleteIVR };
}
