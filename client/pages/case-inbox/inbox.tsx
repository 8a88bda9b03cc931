/*
 * Lays out the inbox: search on top, tabs and filters at the side, and in the main part either the
 * open case or the list. One state from useInbox goes to all of them, so a change in one part
 * shows in the others.
 */
import { textUnlessEnglish } from "../../common/texts/labels";
import { CaseView } from "./case/case-view";
import { Filters } from "./list/filters";
import "./inbox.css";
import { concernOfAddress, tabOfAddress } from "./address-tab";
import { InboxNote } from "./inbox-note";
import { ListView } from "./list/list-view";
import { SearchBar } from "./list/search-bar";
import { StatusTabs } from "./list/status-tabs";
import { concernBeforeReload, useCaseHistory } from "./use-history";
import { useInbox } from "./use-inbox";

export function InboxPage() {
  // The concern in the address goes first; the one from before a reload is asked for only when
  // there is none.
  const inbox = useInbox(tabOfAddress(), { concernId: concernOfAddress() ?? concernBeforeReload() });
  const { list, opened, note, notify } = inbox;
  const { status } = list.query;
  useCaseHistory(inbox, status);
  // The list's key holds the visit and the status: when either changes, React mounts a new
  // ListView and drops the old one's local state.
  return (
    <div className="inbox">
      <header className="inbox-head">
        <h1>{textUnlessEnglish("inbox_header", "Inbox")}</h1>
        <SearchBar inbox={inbox} />
      </header>
      <aside className="inbox-side">
        <StatusTabs list={list} onChoose={(chosen) => inbox.show({ status: chosen })} />
        <Filters inbox={inbox} />
      </aside>
      <div className="inbox-main">
        <InboxNote text={note} onClose={() => notify("")} />
        {opened ? (
          <CaseView inbox={inbox} opened={opened} />
        ) : (
          <ListView key={`${inbox.visit}${status}`} inbox={inbox} />
        )}
      </div>
    </div>
  );
}
