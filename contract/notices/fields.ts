/*
 * Text types for notices, each with a maximum length: encoded message, encoded subject and joined
 * ids.
 */
import { Text } from "../endpoint";
import { EncodedText } from "../fields";
import { maxMessageLength, maxSubjectLength } from "./constants";

export const EncodedMessage = EncodedText(maxMessageLength);
export const EncodedSubject = EncodedText(maxSubjectLength);
/** Ids joined by ",". */
export const IdList = Text(5000);
