import { useEffect, useRef, useState } from "react";
import type { InboxRow } from "../../../../contract/concerns";
import { isReopened, stepBack } from "../../../common/navigation/back";
import { restoreFocus } from "../../../common/screen/restore-focus";
import { session } from "../../../common/stores";
import { text } from "../../../common/texts/labels";
import { threadKey } from "../../../common/typed/drafts";
import "./inbox.css";
import type { InboxKind } from "./inbox-kinds";
import { InboxList, rowId } from "./inbox-list";
import { ThreadView } from "./thread-view";
import { useInboxList } from "./use-inbox-list";

/** Concerns and notices share their numbers. */
const isSameThread = (opened: InboxRow) => (row: InboxRow) => row.voxtrelId === opened.voxtrelId;

/** The conversation to open with: one that had to be left for a new sign-in, or that of a page that is loaded again. */
function firstThread(): number | undefined {
  const left = Number(session.get(threadKey));
  session.remove(threadKey);
  if (isReopened()) return history.state?.thread;
  history.replaceState({ ...history.state, thread: undefined }, "");
  return left || undefined;
}

/** Where reporters follow their concerns: the list, or one entry of it. */
export function ReporterInbox({ kind }: { kind: InboxKind }) {
  const list = useInboxList(kind);
  const { startOver } = list;
  const [opened, setOpened] = useState<InboxRow>();

  const open = (row: InboxRow) => {
    // So that the browser's Back button leads to the list, and a reload to the conversation.
    history.pushState({ thread: row.voxtrelId }, "");
    setOpened(row);
  };
  const wanted = useRef(useState(firstThread)[0]);
  useEffect(() => {
    if (!list.rows) return;
    const row = list.rows.find(({ voxtrelId }) => voxtrelId === wanted.current);
    wanted.current = undefined;
    if (row) (history.state?.thread ? setOpened : open)(row);
  });
  // The browser's own Back may have come first.
  const close = () => history.state?.thread && stepBack();
  useEffect(() => {
    const follow = () => {
      wanted.current = history.state?.thread;
      setOpened(undefined);
      startOver();
    };
    window.addEventListener("popstate", follow);
    return () => window.removeEventListener("popstate", follow);
  }, [startOver]);

  // Return the focus to the row that was open, unless it has gone, or goes when the list has loaded anew.
  const last = useRef<InboxRow>(undefined);
  const heading = useRef<HTMLHeadingElement>(null);
  useEffect(() => {
    if (opened) last.current = opened;
    if (opened || !last.current) return;
    const row = document.getElementById(rowId(last.current));
    restoreFocus(row ?? heading.current);
    if (!list.isLoading) last.current = undefined;
  }, [opened, list.isLoading]);

  return (
    <div className="reporter-inbox">
      {opened ? (
        <ThreadView
          key={opened.voxtrelId}
          row={list.rows?.find(isSameThread(opened)) ?? opened}
          kind={kind}
          onBack={close}
          reloadRow={() => void list.load()}
        />
      ) : (
        <>
          <h1 ref={heading} id="studentInboxHeading" tabIndex={-1}>
            {text("inbox_student_heading", "Messages")}
          </h1>
          <InboxList list={list} kind={kind} onOpen={open} />
        </>
      )}
    </div>
  );
}
