import { useEffect } from "react";
import { asOperation } from "../../../common/request/answer-texts";
import { useService } from "../../../common/request/use-service";
import { onShowMsgDialog } from "../../../common/screen/dialogs";
import { requestContext } from "../../../common/signed-in/user";

/** The configured headings of the search and the profile. */
export function useProfileTitles(operation?: string) {
  const { data, error } = useService(
    "restConfigureTitleWsUrl",
    "loadConfigPageTitles",
    {
      pageConfigTitleId: -1,
      projectGroupId: -1,
      pageName: "CustomerProfile",
      projectId: Number(requestContext().projectId),
    },
    { empty: [200, 201, 403, 404], ...asOperation(operation) },
  );
  useEffect(() => {
    if (error) void onShowMsgDialog(error);
  }, [error]);
  const rows = data?.configurePage ?? [];
  return {
    first: rows[0]?.titleDisplay,
    of: (code: string) => rows.findLast(({ titleCode }) => titleCode === code)?.titleDisplay,
  };
}
