/*
 * Links to the messages page and shows how many entries are unread. The number is loaded when the
 * badge appears and, if `followsPushes` is set, again when `onPushHere` calls the same loader.
 */
import { IconMail } from "@tabler/icons-react";
import { useCallback, useEffect, useState } from "react";
import { text } from "../../common/labels";
import { accepted, callRestWebService } from "../../common/request";
import { attempt } from "../../common/request/attempts";
import { requestContext } from "../../common/user";
import { onPushHere } from "../../frame/push";

/** How many answers and notices wait unread, and the way to them. */
export function MessageBadge({ title, followsPushes }: { title?: string; followsPushes: boolean }) {
  // Undefined until a first answer is accepted. Both that and 0 set `data-none`, but the label
  // reads "Messages: 0" for the one and has no number for the other.
  const [count, setCount] = useState<number>();
  // Has no dependencies, so its identity stays the same and the two effects below do not run again
  // after each render.
  const loadStudentInboxUnreadCount = useCallback(async () => {
    const { projectId, userId, clientId } = requestContext();
    const answer = await attempt(() =>
      callRestWebService(
        "restVoxtrelWorkListWsUrl",
        "loadStudentInboxUnreadCount",
        { projectId, userId, clientId },
        { onLoss: "stay" },
      ),
    );
    // A load that fails or is refused leaves the earlier number standing.
    if (answer && accepted(answer)) setCount(answer.unreadCount);
  }, []);
  useEffect(() => void loadStudentInboxUnreadCount(), [loadStudentInboxUnreadCount]);
  useEffect(
    () => (followsPushes ? onPushHere(loadStudentInboxUnreadCount) : undefined),
    [followsPushes, loadStudentInboxUnreadCount],
  );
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
