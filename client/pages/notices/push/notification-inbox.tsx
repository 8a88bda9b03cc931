import { IconArrowLeft, IconChevronRight } from "@tabler/icons-react";
import { type ReactNode, useEffect, useState } from "react";
import type { Answer } from "../../../../contract/subjects";
import { asOperation } from "../../../common/request/answer-texts";
import { save, saved } from "../../../common/request/save";
import { useService } from "../../../common/request/use-service";
import { contextWithLanguage, currentUser } from "../../../common/signed-in/user";
import { convertTo24Hour } from "../../../common/texts/clock";
import { text } from "../../../common/texts/labels";
import { onPushHere } from "../../../frame/push";
import { Conversation } from "../../../parts/conversation";
import { DialogFrame } from "../../../parts/dialog-frame";
import { IconButton } from "../../../parts/icon-button";
import { ListPage, Panel } from "../../../parts/list-page";
import { Loaded } from "../../../parts/loaded";
import { EmptyState } from "../../../parts/note";
import { PlainButton } from "../../../parts/plain-button";
import shared from "../notices.module.css";
import classes from "./push.module.css";

const root = "restConfigurationWsUrl";
type Entry = Required<Answer<typeof root, "loadNotificationsByUserId">>["pushnotificationdetails"][number];

const mayCompose = () => !["", "undefined", "TH", "ST"].includes(currentUser().userTypeCode ?? "");

function Thread({ entry, onBack }: { entry: Entry; onBack(): void }) {
  const body = { ...contextWithLanguage(), voxtrelId: String(entry.userloid) };
  const name = "loadPushNotificationDetailsById";
  const thread = useService("restVoxtrelWorkListWsUrl", name, body, asOperation(name));
  const title = (
    <span className={classes.threadTitle}>
      <IconButton icon={IconArrowLeft} label={text("default_back", "back")} onClick={onBack} />
      {entry.subject}
    </span>
  );
  return (
    <Panel title={title}>
      <Loaded query={thread}>
        {({ teacherDetailedEnquiry }) => (
          <Conversation
            entries={teacherDetailedEnquiry.map(({ replyComment, replyOn, replyTime }, id) => ({
              id,
              side: "responder",
              author: "Administrator",
              text: replyComment,
              date: replyOn,
              time: convertTo24Hour(replyTime),
            }))}
          />
        )}
      </Loaded>
    </Panel>
  );
}

function Row({ entry, onOpen }: { entry: Entry; onOpen(entry: Entry): void }) {
  const unread = text("messages_unread", "Unread");
  return (
    <li>
      <button type="button" className={classes.entry} onClick={() => onOpen(entry)}>
        <strong>{entry.subject}</strong>
        <span>{entry.repldate}</span>
        <IconChevronRight size={18} aria-hidden="true" />
        <span className={classes.preview} dir="auto">
          {entry.readstatus === "N" && (
            <b className={classes.unread} title={unread} role="img" aria-label={unread} />
          )}
          {entry.message}
        </span>
      </button>
    </li>
  );
}

function List({ onOpen }: { onOpen(entry: Entry): void }) {
  const name = "loadNotificationsByUserId";
  const inbox = useService(root, name, contextWithLanguage(), { empty: [201], ...asOperation(name) });
  const markAllAsRead = () =>
    save(
      root,
      "markAllReadNotificationsByUserId",
      contextWithLanguage(),
      asOperation("markAllReadNotificationsByUserId"),
    );
  return (
    <Panel
      title={text("pushNotificationInboxHeading", "Notifications")}
      actions={
        <PlainButton id="markallasreadId" onClick={markAllAsRead}>
          {text("arkallasreadId", "Mark all as read")}
        </PlainButton>
      }
    >
      <Loaded query={inbox}>
        {({ pushnotificationdetails: entries = [] }) =>
          entries.length === 0 ? (
            <EmptyState>
              {text("inbox_student_emptystudentinboxmsg", "You do not have any messages.")}
            </EmptyState>
          ) : (
            <ul className={classes.list}>
              {entries.map((entry) => (
                <Row key={entry.userloid} entry={entry} onOpen={onOpen} />
              ))}
            </ul>
          )
        }
      </Loaded>
    </Panel>
  );
}

/** Everybody's notifications, and for managers the dialog that sends one. */
export function NotificationInbox({
  title,
  compose,
}: {
  title: string;
  compose(close: () => void): ReactNode;
}) {
  const [entry, setEntry] = useState<Entry>();
  const [isComposing, setComposing] = useState(false);
  // A push shows in the list, and opens no dialog over it.
  useEffect(() => onPushHere(saved.emit), []);
  const close = () => setComposing(false);
  const addText = text("lnkAddNotification", "Add Notification");
  const add = { label: addText, id: "lnkAddNotification", onClick: () => setComposing(true) };
  return (
    <ListPage title={title} add={mayCompose() && add}>
      {entry ? <Thread entry={entry} onBack={() => setEntry(undefined)} /> : <List onOpen={setEntry} />}
      <DialogFrame
        id="composeNotification"
        title={addText}
        size="md"
        persistent
        opened={isComposing}
        onClose={close}
      >
        <div className={shared.pairs}>{compose(close)}</div>
      </DialogFrame>
    </ListPage>
  );
}
