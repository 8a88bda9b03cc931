import type { ListedPerson } from "../../../../contract/people";
import { trackOutcome } from "../../../common/analytics";
import { save } from "../../../common/request/save";
import { confirm, confirmation, showError } from "../../../common/screen/dialogs";
import { requestContext } from "../../../common/signed-in/user";
import { text, withColon } from "../../../common/texts/labels";
import { nameOf } from "../captions";
import { configuration, saveOptions } from "../messages";
import { listBody, type Search } from "./criteria";

export function tickedBody(poiStrId: string) {
  const { projectId, languageId, ...context } = requestContext();
  const clientId = String(context.clientId);
  return { clientId, poi: { poiId: 0, clientId, projectId, languageId, poiStrId } };
}

const outcome = (operation: string) => ({
  ...saveOptions(operation, {
    100: text("bulkSendReachoutSuccess", "Reach out sent successfully."),
    200: text("default_recordnotfound", "Your search did not match any user details."),
    refused: text("bulkSendReachoutFail", "Failed to send Reach out."),
  }),
  reload: false,
});

export async function sendCredentialsToUser(people: ListedPerson[]) {
  // Nothing is mailed to inactive ones.
  const addresses = people.filter(({ email, active }) => email && active === "Y").length;
  const lines = [
    text("doYouWantToSendCredentials", "Do you want to send login credentials to the selected users?"),
    people.map(nameOf).join(", "),
    `${withColon(text("totalUsersSelected", "Total users selected"))} ${people.length}`,
    `${withColon(text("totalEmailCount", "Total email count"))} ${addresses}`,
  ];
  if (!(await confirm(confirmation(lines.join("\n"))))) return;
  if (!people.some(({ email }) => email))
    return showError(text("emailNotExists", "None of the selected users has an email address."));
  const body = tickedBody(people.map(({ poiId }) => poiId).join());
  await save(configuration, "sendCredentialsToUser", body, outcome("sendCredentialsToUser"));
}

/** To everybody whom a search finds. */
export const sendCreditionals = (search: Search) =>
  save(
    configuration,
    "getPoisSendCreditionals",
    { ...listBody(search, 1, false), toPageNumber: 9999999 },
    {
      ...outcome("getPoiListSendCreditionals"),
      onSettled: trackOutcome("userSetUpPageSendCred"),
      ask: confirmation(
        text(
          "default_confirm_msg_sendCredentials",
          "Do you want to send login credentials to all users who match the search?",
        ),
      ),
    },
  );
