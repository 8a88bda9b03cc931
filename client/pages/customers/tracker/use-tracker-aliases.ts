import { useEffect } from "react";
import { onShowMsgDialog } from "../../../common/screen/dialogs";
import { useAliases } from "../../../common/texts/use-aliases";

/** Also says where the aliases did not come, or there are none. */
export function useTrackerAliases(langId: string, unmappedMessage: string) {
  const { query, alias } = useAliases(langId);
  const message = query.data && !query.data.labelList?.length ? unmappedMessage : query.error;
  useEffect(() => {
    if (message) void onShowMsgDialog(message);
  }, [message]);
  return alias;
}
