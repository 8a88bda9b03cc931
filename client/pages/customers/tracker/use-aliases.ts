import { useEffect } from "react";
import { asOperation } from "../../../common/request/answer-texts";
import { useService } from "../../../common/request/use-service";
import { onShowMsgDialog } from "../../../common/screen/dialogs";
import { contextAsTexts } from "../../../common/signed-in/user";

/** The text of a label key, or the built-in one while the label set has none. */
export type Alias = (key: string, builtIn: string) => string;

export function useAliases(langId: string, unmappedMessage: string): Alias {
  const { userId, projectId, clientId } = contextAsTexts();
  const { data, error } = useService(
    "restAdminWsUrl",
    "langLabelRequest",
    { userId, projectId, clientId, langId },
    asOperation(),
  );
  const message = data && !data.labelList?.length ? unmappedMessage : error;
  useEffect(() => {
    if (message) void onShowMsgDialog(message);
  }, [message]);
  return (key, builtIn) => {
    const alias = data?.labelList?.findLast(({ label }) => label === key)?.aliasName;
    return alias && alias !== "null" ? alias : builtIn;
  };
}
