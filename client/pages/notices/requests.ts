import { failing } from "../../common/request/answer-texts";
import { contextAsNumbers, contextAsTexts, requestContext } from "../../common/user";

export const context = contextAsNumbers;
export const textContext = () => ({ ...contextAsTexts(), languageId: requestContext().languageId });

/** The options of a request whose breakdown is told under this name. */
export const named = (operation: string) => ({ texts: failing(operation) });

export const confirmation = (id: string, message: string) => ({ id, title: "Confirm Message", message });

export const splitIds = (joined: string | null | undefined) => (joined ? joined.split(",") : []);

/** A form's errors: the first rule that fails, as [field, whether it fails, message]. */
export function firstFault(...rules: [field: string, fails: boolean, message: string][]) {
  const [field, , message] = rules.find(([, fails]) => fails) ?? [];
  return field ? { [field]: message } : {};
}
