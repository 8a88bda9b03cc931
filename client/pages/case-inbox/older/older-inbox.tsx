/*
 * Shows one status of the inbox as a page of its own: heading and search bar, links to the other
 * statuses, and below them either the list or the open case. The state lives in `useInbox`, and
 * the parts receive it as `inbox`, so a case opened from the list makes this page draw CaseView
 * instead. `openOlderInbox` starts it all for a given status.
 */
import { useEffect } from "react";
import { text, textUnlessEnglish } from "../../../common/texts/labels";
import { openInnerPage } from "../../../frame/inner-page";
import { forgetAsked, wordOfAddress } from "../address-tab";
import { CaseView } from "../case/case-view";
import "../inbox.css";
import { InboxKindContext } from "../inbox-kind";
import { InboxNote } from "../inbox-note";
import { ReportToList } from "../list/report-to-list";
import { SearchBar } from "../list/search-bar";
import { StatusName } from "../list/status-name";
import type { List } from "../list/use-worklist";
import { allStatuses, type Status } from "../statuses";
import { useCaseHistory } from "../use-history";
import { useInbox } from "../use-inbox";
import { olderInbox, olderPages } from "./kind";
import classes from "./older.module.css";
import { OlderList } from "./older-list";

/**
 * Each status is a separate page, so these are links and not tabs that switch in place. The
 * current one gets no href, which leaves nothing to follow, and is marked by `aria-current`.
 */
function StatusLinks({ status, list }: { status: Status; list: List }) {
  return (
    <nav className={classes.tabs} aria-label={text("inbox_header", "Inbox")}>
      {allStatuses.map((each) => (
        <a
          key={each}
          href={each === status ? undefined : `${olderPages[each].page}${list.query.search ? "?word=" : ""}`}
          aria-current={each === status ? "page" : undefined}
        >
          <StatusName status={each} list={list} />
        </a>
      ))}
    </nav>
  );
}

function OlderInbox({ status }: { status: Status }) {
  const inbox = useInbox(status, { word: wordOfAddress() });
  // An effect runs after the render, so `wordOfAddress` above has read the address before
  // `forgetAsked` is called.
  useEffect(() => forgetAsked("word"), []);
  // An open case takes the list off the page, and the ticks held in OlderList go with it. A
  // changed `inbox.visit` also mounts a new list, through its key.
  const { opened } = inbox;
  useCaseHistory(inbox);
  return (
    <div className={classes.page}>
      <header className={classes.head}>
        <h1 id="lblInboxHeader">{text("inbox_header", "Inbox")}</h1>
        <SearchBar inbox={inbox} />
      </header>
      <div className={classes.tabBar}>
        <StatusLinks status={status} list={inbox.list} />
        <ReportToList inbox={inbox} />
      </div>
      <InboxNote text={inbox.note} onClose={() => inbox.notify("")} />
      {opened ? <CaseView inbox={inbox} opened={opened} /> : <OlderList key={inbox.visit} inbox={inbox} />}
    </div>
  );
}

/**
 * The provider has to enclose OlderInbox, since a context reaches only the components below it.
 */
export const openOlderInbox = (status: Status) =>
  openInnerPage(
    <InboxKindContext value={olderInbox}>
      <OlderInbox status={status} />
    </InboxKindContext>,
    textUnlessEnglish("inbox_header", olderPages[status].title),
  );
