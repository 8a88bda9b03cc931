import type { Envelope } from "../../../contract/endpoint";
import type { Request } from "../../../contract/subjects";
import { showDialog } from "../../common/screen/dialogs";
import { outdatePages } from "../../common/signed-in/across-tabs";
import { session } from "../../common/stores";
import { send, sessionLanguage } from "../credentials/shared";

type StakeholderSignUp = Request<"restConfigurationWsUrl", "savePoiStakeHolder">;
type Person = Omit<StakeholderSignUp["poi"], "middleName"> & { middleName?: string };

/** Nothing where the exchange broke down, after showing why. */
export async function signup(person: Person, link: Omit<StakeholderSignUp, "poi"> = {}) {
  const poi = { middleName: "", ...person, gender: "M" };
  const body = { ...link, poi, languageId: sessionLanguage() };
  const answer = await send("restConfigurationWsUrl", "savePoiStakeHolder", body);
  if (answer) session.set("sessionRootURL", session.get("rootUrl"));
  if (Number(answer?.responseCode) === 100) outdatePages();
  return answer;
}

export const showRefusal = ({ responseMessage: message }: Envelope) =>
  void showDialog({ id: "account-modal-error", textId: "lblMsgSend", mark: "alert", message });
