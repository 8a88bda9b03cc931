import { useCallback, useState } from "react";
import { useAnswer } from "../../common/attempts";
import { translated } from "../../common/labels";
import { CaseView } from "./case-view";
import { loadActions } from "./choices";
import { Filters } from "./filters";
import "./inbox.css";
import { ListView } from "./list-view";
import { Note } from "./note";
import { type Reopen, tabOfAddress, writeTab } from "./reopen";
import { SearchBar } from "./search-bar";
import { StatusTabs } from "./status-tabs";
import type { Status } from "./statuses";
import { useInbox } from "./use-inbox";

interface Props {
  first: Status;
  reopen: Reopen;
  tell(note: string): void;
}

function Inbox({ first, reopen, tell }: Props) {
  const inbox = useInbox(first);
  const { list, opened } = inbox;
  const { answer: actions = [] } = useAnswer(loadActions);
  const { status } = list.question;
  return (
    <div className="inbox">
      <header className="inbox-head">
        <h1>{translated("inbox_header", "Inbox")}</h1>
        <SearchBar inbox={inbox} onRefresh={() => reopen(status)} />
      </header>
      <aside className="inbox-side">
        <StatusTabs
          status={status}
          counts={list.counts}
          onChoose={(chosen) => inbox.show({ status: chosen })}
        />
        <Filters inbox={inbox} />
      </aside>
      {opened ? (
        <CaseView inbox={inbox} opened={opened} actions={actions} reopen={reopen} tell={tell} />
      ) : (
        <ListView key={status} inbox={inbox} reopen={reopen} tell={tell} />
      )}
    </div>
  );
}

/** Every change of a concern's status starts the inbox afresh, as if the page had been loaded again. */
export function InboxPage() {
  const [visit, setVisit] = useState({ number: 0, first: tabOfAddress() });
  const [note, tell] = useState("");
  const reopen = useCallback<Reopen>((first, happened) => {
    writeTab(first);
    if (happened) tell(happened);
    setVisit(({ number }) => ({ number: number + 1, first }));
  }, []);
  return (
    <>
      <Inbox key={visit.number} first={visit.first} reopen={reopen} tell={tell} />
      <Note text={note} onClose={() => tell("")} />
    </>
  );
}
