/*
 * Finds out whether a sign-up founds an organisation or joins one as a stakeholder. Without a
 * client code the answer is known at once; with one the hook asks the service, and it returns
 * check so that the screen can ask again.
 */
import { useCallback, useEffect, useState } from "react";
import { accepted, callRestWebService } from "../../common/request";
import { showDialog } from "../../common/screen/dialogs";
import { text } from "../../common/texts/labels";
import { openEntryPage } from "../credentials/shared";

/** Nothing is sent while a link is "checking" or "unchecked": a member would found an organisation by mistake. */
export type Mode = "organisation" | "stakeholder" | "checking" | "unchecked";

async function showUnknownLink() {
  const answer = await showDialog({
    id: "ClientCode-error",
    mark: "alert",
    message: text("signUp_unknownLink", "URL does not exists!"),
    hint: text("signUp_unknownClient", "This link leads to no organization. Please ask for a new link."),
    buttons: { close: text("default_close", "Close"), ok: text("default_ok", "OK") },
    buttonIds: { ok: "clientCodeNotVerified" },
  });
  // Only OK leaves for the entry page; after any other answer the visitor stays on the form.
  if (answer === "ok") openEntryPage();
}

/**
 * Never rejects for a lost exchange: that and a refused answer both give "unchecked", while an
 * accepted answer without a result means that the code is unknown.
 */
async function ValidateCleintCode(companyName: string): Promise<Mode> {
  const options = { anonymous: true, onLoss: "silent" } as const;
  const answer = await callRestWebService(
    "registrationWsUrl",
    "validateClientCode",
    { companyName },
    options,
  ).catch(() => undefined);
  if (!answer || !accepted(answer)) return "unchecked";
  if (answer.result) return "stakeholder";
  // Not awaited, so the mode changes to "organisation" while the dialog is still open.
  void showUnknownLink();
  return "organisation";
}

export function useClientCode(vclientCode: string) {
  const [mode, setMode] = useState<Mode>(vclientCode ? "checking" : "organisation");
  const check = useCallback(() => {
    if (!vclientCode) return;
    setMode("checking");
    void ValidateCleintCode(vclientCode).then(setMode);
  }, [vclientCode]);
  // check changes only with the code, so the service is asked once per code and not at each
  // render.
  useEffect(check, [check]);
  return { mode, check };
}
