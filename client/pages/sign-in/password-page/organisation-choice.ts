import { showDialog } from "../../../common/screen/dialogs";
import { text } from "../../../common/texts/labels";

/** Asks somebody whose password or mailbox fits several organisations. Nothing where the question was closed. */
export async function askOrganisation<T extends { clientId: number; clientName: string }>(
  organisations: T[] = [],
) {
  const chosen = await showDialog({
    id: "organisation-choice",
    message: text("signIn_whichOrganisation", "Which organization do you mean?"),
    buttons: Object.fromEntries(organisations.map(({ clientId, clientName }) => [clientId, clientName])),
  });
  return organisations.find(({ clientId }) => String(clientId) === chosen);
}
