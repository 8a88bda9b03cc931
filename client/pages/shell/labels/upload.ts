/*
 * Copies label files to the label services of the chosen targets, strictly one after another. For
 * each target and language it waits for the sign-in, reads the file, posts its content, and
 * reports exactly one message, whether that went well or not.
 */
import type { Envelope } from "../../../../contract/endpoint";
import { noAnswer } from "../../../common/phone/network";
import { getJWTHeaders } from "../../../common/request";
import { currentUser } from "../../../common/signed-in/user";
import { text } from "../../../common/texts/labels";
import type { Target } from "./editions";

/**
 * An id that is not listed here, such as "2", ends in the message that there is no label file.
 */
const files: Record<string, string> = {
  "1": "messages_en_us.json",
  "5": "messages_jp.json",
  "7": "messages_de.json",
  "8": "messages_sv.json",
  "11": "messages_nl.json",
  "14": "messages_fr.json",
  "24": "messages_sp.json",
  "26": "messages_en_uk.json",
};

export interface Outcome {
  languageId: string;
  target: string;
  message: string;
}

async function readLabels(folder: string, languageId: string): Promise<unknown> {
  // Spaces around an id do not matter here: " 5" finds messages_jp.json.
  const file = files[languageId.trim()];
  const response = file ? await fetch(folder + file) : undefined;
  if (!response?.ok) throw new Error(text("labels_noFile", "There is no label file for this language."));
  return response.json();
}

async function post(address: string, body: unknown): Promise<Envelope> {
  const response = await fetch(address, {
    method: "POST",
    headers: { "Content-Type": "application/json; charset=utf-8;", ...getJWTHeaders() },
    body: JSON.stringify(body),
  });
  return response.json();
}

/** Another server knows its administrators by their token, once it has seen it. */
async function signInAt(service: string) {
  // The page's own origin needs no extra sign-in. The address has to be absolute, or new URL
  // throws.
  if (new URL(service).origin === location.origin) return;
  const { responseCode, responseMessage } = await post(`${service}authenticateByUsername`, {
    loginName: currentUser().loginName,
  });
  if (responseCode !== 100) throw new Error(responseMessage);
}

/** Puts the shipped texts of each language on each server, in this order. One failure does not stop the others. */
export async function uploadLabels(
  languageIds: string[],
  targets: Target[],
  onOutcome: (outcome: Outcome) => void,
) {
  for (const { label, service = "", files = "" } of targets) {
    // Started once for each target and awaited by every language, so one sign-in serves them all,
    // and its failure is reported for each of them.
    const signedIn = signInAt(service);
    for (const languageId of languageIds) {
      // fetch rejects with a TypeError when the network fails, which gets the general no-answer
      // text. Other errors show their own message.
      const message = await signedIn
        .then(() => readLabels(files, languageId))
        .then((labelO) => post(`${service}saveLanguageLabel`, { languageId, labelO }))
        .then(({ responseCode, responseMessage }) =>
          responseCode === 100 ? text("labels_saved", "Saved") : responseMessage,
        )
        .catch((error: Error) => (error instanceof TypeError ? noAnswer() : error.message));
      onOutcome({ languageId, target: label, message });
    }
  }
}
