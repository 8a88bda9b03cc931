import { NativeSelect } from "@mantine/core";
import { useCallback } from "react";
import { track } from "../../common/analytics";
import { text } from "../../common/labels";
import { useAnswer } from "../../common/request/attempts";
import { currentUser } from "../../common/user";
import { loadReportTo } from "./choices";
import type { InboxState } from "./use-inbox";
import { any, asker } from "./worklist";

/** Managers look into the inbox of those who report to them. */
export function ReportToList({ inbox }: { inbox: InboxState }) {
  const { projectId, userId } = inbox.list.question;
  const own = asker().userId;
  const { answer: people } = useAnswer(useCallback(() => loadReportTo(projectId, own), [projectId, own]));
  const { userName, userTypeCode } = currentUser();
  if (userTypeCode !== "HM" || !people?.length) return null;
  const choose = (chosen: string) => {
    track("inboxPageSpeakerChanged", { "Speaker Id": chosen });
    void inbox.show({ userId: chosen === any ? own : chosen });
  };
  return (
    <div id="teacherComboLI">
      <NativeSelect
        id="selReportToList"
        label={text("default_student", "Speaker")}
        data={[{ value: any, label: userName }, ...people]}
        value={userId === own ? any : userId}
        onChange={(event) => choose(event.currentTarget.value)}
      />
    </div>
  );
}
