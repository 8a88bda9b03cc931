/*
 * Sends the sign-up request for the simple, stakeholder and wizard forms, and sorts refusals into
 * those that belong to a form field and those that need a dialog. A caller first drops out on a
 * missing answer, then asks faultOf for a field, and falls back to showRefusal when there is none.
 */
import type { Envelope } from "../../../contract/endpoint";
import { guessable } from "../../../contract/password-rule";
import type { Request } from "../../../contract/subjects";
import { showDialog } from "../../common/screen/dialogs";
import { outdatePages } from "../../common/signed-in/across-tabs";
import { session } from "../../common/stores";
import { send, sessionLanguage } from "../credentials/shared";
import type { FieldName } from "./rules";
import type { TextName } from "./texts";

type StakeholderSignUp = Request<"restConfigurationWsUrl", "savePoiStakeHolder">;
type Person = Omit<StakeholderSignUp["poi"], "middleName"> & { middleName?: string };

/** Nothing where the exchange broke down, after showing why. */
export async function signup(person: Person, link: Omit<StakeholderSignUp, "poi"> = {}) {
  // The empty middle name stands before the spread so that a name from the form wins; gender
  // stands after it and cannot be overridden.
  const poi = { middleName: "", ...person, gender: "M" };
  const body = { ...link, poi, languageId: sessionLanguage() };
  const answer = await send("restConfigurationWsUrl", "savePoiStakeHolder", body);
  // Runs for a refusal too, as it asks for an answer and not for success.
  if (answer) session.set("sessionRootURL", session.get("rootUrl"));
  // A missing answer becomes NaN here and so never equals 100, the success code.
  if (Number(answer?.responseCode) === 100) outdatePages();
  return answer;
}

export type Fault = [FieldName, TextName];

/**
 * A code without an entry yields undefined, which sends the caller on to showRefusal.
 */
const faultsByCode: Record<number, Fault> = {
  200: ["email", "emailRegistered"],
  204: ["company", "companyTaken"],
};

/** The field that a refusal is about, and its message. */
export const faultOf = ({ responseCode, messageKey }: Envelope): Fault | undefined =>
  messageKey === guessable ? ["password", "passwordGuessable"] : faultsByCode[Number(responseCode)];

/**
 * The void makes this return undefined, so callers can end with "return showRefusal(answer)"
 * without waiting for the dialog.
 */
export const showRefusal = ({ responseMessage: message }: Envelope) =>
  void showDialog({ id: "account-modal-error", textId: "lblMsgSend", mark: "alert", message });
