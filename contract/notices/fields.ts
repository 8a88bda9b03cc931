import { Text } from "../endpoint";
import { EncodedText } from "../fields";
import { maxMessageLength } from "./constants";

/** One character takes up to nine. */
export const EncodedMessage = EncodedText(9 * maxMessageLength);
/** Ids joined by ",". */
export const IdList = Text(5000);
