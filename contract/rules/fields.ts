import { Text } from "../endpoint";

/** Roomy, so that a name that is too long gets a refusal that says so. */
export const Name = Text(5000);
