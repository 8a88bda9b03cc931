/*
 * Shows the unread count on a link to the messages. The count is loaded through `useAnswer` and
 * asked for again when the page is returned to and, if `followsPushes` is set, when a push
 * arrives.
 */
import { IconMail } from "@tabler/icons-react";
import { useEffect } from "react";
import { accepted, callRestWebService } from "../../../common/request";
import { useAnswer } from "../../../common/request/attempts";
import { onReturn } from "../../../common/request/while-visible";
import { requestContext } from "../../../common/signed-in/user";
import { text } from "../../../common/texts/labels";
import { onPushHere } from "../../../frame/push";

/**
 * Failure and refusal both end as undefined, so the badge stays quiet, while a real 0 is passed
 * on.
 */
async function loadStudentInboxUnreadCount() {
  const { projectId, userId, clientId } = requestContext();
  const body = { projectId, userId, clientId };
  const answer = await callRestWebService("restVoxtrelWorkListWsUrl", "loadStudentInboxUnreadCount", body, {
    onLoss: "silent",
  }).catch(() => undefined);
  return answer && accepted(answer) ? answer.unreadCount : undefined;
}

/** How many answers and notices wait unread, and the way to them. */
export function MessageBadge({ title, followsPushes }: { title?: string; followsPushes: boolean }) {
  // With a count of 0 the span holds "0" and carries `data-none`; with undefined it is empty and
  // carries the mark too.
  const { answer: count, load } = useAnswer(loadStudentInboxUnreadCount);
  useEffect(() => (followsPushes ? onPushHere(load) : undefined), [followsPushes, load]);
  // The messages may have been read in another tab.
  useEffect(() => onReturn(load), [load]);
  return (
    <a
      className="message-badge"
      href="messages"
      title={title}
      aria-label={`${text("inbox_student_heading", "Messages")}: ${count ?? ""}`}
    >
      <IconMail size={26} stroke={1.6} />
      <span id="displayTotalCount" data-none={count ? undefined : ""}>
        {count}
      </span>
    </a>
  );
}
