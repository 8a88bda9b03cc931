import { translated } from "../../common/labels";
import { useAnswer } from "../../common/request/attempts";
import { CaseView } from "./case-view";
import { loadActions } from "./choices";
import { Filters } from "./filters";
import "./inbox.css";
import { ListView } from "./list-view";
import { Note } from "./note";
import { tabOfAddress } from "./reopen";
import { SearchBar } from "./search-bar";
import { StatusTabs } from "./status-tabs";
import { useCaseHistory } from "./use-history";
import { useInbox } from "./use-inbox";

export function InboxPage() {
  const inbox = useInbox(tabOfAddress());
  const { answer: actions = [] } = useAnswer(loadActions);
  const { list, opened, note, tell, reopen } = inbox;
  const { status } = list.question;
  useCaseHistory(Boolean(opened), inbox.closeCase, status);
  return (
    <div className="inbox">
      <header className="inbox-head">
        <h1>{translated("inbox_header", "Inbox")}</h1>
        <SearchBar inbox={inbox} />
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
        <ListView key={`${inbox.visit}${status}`} inbox={inbox} reopen={reopen} tell={tell} />
      )}
      <Note text={note} onClose={() => tell("")} />
    </div>
  );
}
