import { useEffect, useEffectEvent, useRef, useState } from "react";
import { isMobileDevice } from "../../common/phone";
import { useAnswer } from "../../common/request/attempts";
import { useService } from "../../common/request/use-service";
import { askWhileVisible } from "../../common/request/while-visible";
import { currentUser, isStakeholder, ownProjectsRequest } from "../../common/signed-in/user";
import { session } from "../../common/stores";
import { text } from "../../common/texts/labels";
import { loadActions } from "./case/case-requests";
import { type InboxKind, useKind } from "./inbox-kind";
import { pageSize, pageStart, useWorklist } from "./list/use-worklist";
import { ALL, type Query, requestFields, type Search, simpleSearch, wasSearching } from "./list/worklist";
import type { Status, WorklistRow } from "./statuses";
import { useLinkedConcern } from "./use-linked-concern";

export interface OpenCase {
  row: WorklistRow;
  /** In the list that it was opened from, counted from 1. */
  position: number;
}

/** The team member whom a manager chose on the page before. */
function chosenUserId(): string | undefined {
  const chosen = session.get("globalteacherSelected");
  return chosen && chosen !== ALL && currentUser().userTypeCode === "HM" ? chosen : undefined;
}

/** What an address asks for. */
interface Asked {
  concernId?: number;
  /** Empty where a search has ended. */
  word?: string;
}

/** For the list that takes the place of a search's results, which would pass for them. */
const searchEnded = () =>
  text("inbox_searchEnded", "The search has ended. These reports are not its results.");

function firstQuery(status: Status, kind: InboxKind, { concernId, word }: Asked): Query {
  const { remembersReportTo, hasTypeAndProject, pagesSearch } = kind;
  const { projectId, userId } = requestFields();
  const categoryType = isStakeholder() ? "Positive" : ALL;
  return {
    status,
    projectId: concernId ? ALL : projectId,
    returnsTo: concernId ? projectId : undefined,
    search: concernId ? { kind: "concern", id: concernId } : word ? simpleSearch(word) : undefined,
    userId: (remembersReportTo && chosenUserId()) || userId,
    categoryType: hasTypeAndProject ? categoryType : undefined,
    pagesSearch,
  };
}

/** The list in view, what it is narrowed to, and the case that is open in its place. */
export function useInbox(first: Status, { concernId, word: asked }: Asked = {}) {
  const kind = useKind();
  const [query] = useState(() => firstQuery(first, kind, { concernId, word: asked }));
  const { load, ...worklist } = useWorklist(query);
  const actions = useAnswer(loadActions);
  const projects = useService(
    "restAdminWsUrl",
    "loadUserProjects",
    kind.hasTypeAndProject ? ownProjectsRequest() : undefined,
  );
  const [word, setWord] = useState(asked ?? "");
  /** Counts how often the inbox has started afresh. */
  const [visit, setVisit] = useState(0);
  const [opened, setOpened] = useState<OpenCase>();
  const [lastOpened, setLastOpened] = useState<number>();
  const [note, notify] = useState(() => {
    const hasEnded = asked === "" || (!asked && !concernId && wasSearching());
    return hasEnded ? searchEnded() : "";
  });
  /** How far the list was scrolled when a case took its place. */
  const scrolled = useRef(0);
  const open = (next?: OpenCase) => {
    if (next && !opened) scrolled.current = scrollY;
    setOpened(next);
    if (!next) return;
    setLastOpened(next.row.voxtrelId);
    notify("");
  };
  const recount = useEffectEvent(async () => {
    if (opened) await worklist.recount();
  });
  useEffect(() => askWhileVisible(() => recount()), []);

  const ask = (changed: Partial<Query>) => {
    scrolled.current = 0;
    open(undefined);
    const { query } = worklist.list;
    const leavesSearch = "search" in changed && (!changed.search || query.search?.kind === "concern");
    const back =
      leavesSearch && query.returnsTo ? { projectId: query.returnsTo, returnsTo: undefined } : undefined;
    return load({ ...query, ...back, ...changed });
  };
  /** As if the page had been loaded again on this tab, but at once, with the same filters. */
  const restart = (status: Status) => {
    const { query, from, to } = worklist.list;
    const position = opened?.position ?? from;
    setVisit(visit + 1);
    setWord("");
    open(undefined);
    if (status !== query.status || query.search) void ask({ status, search: undefined });
    else if (!kind.returnsToListPage) void load(query);
    // On a phone the list only grows. New rows may have moved the case down.
    else if (isMobileDevice()) void load(query, 1, [1, Math.max(to, position + pageSize)]);
    else if (from <= position && position <= to) void worklist.reload();
    else void load(query, pageStart(position));
  };
  useLinkedConcern(concernId, worklist.list, {
    open: (row) => open({ row, position: 1 }),
    turnTo: (status) => void ask({ status }),
    giveUp() {
      notify(text("refusal_notFound", "This entry does not exist or is not open to you."));
      void ask({ search: undefined });
    },
  });
  const { search, status } = worklist.list.query;
  const ended = () => (search && search.kind !== "concern" ? searchEnded() : "");
  return {
    ...worklist,
    visit,
    /** Starts afresh after a change of status; the note says what happened. */
    reopen(tab: Status, happened = "") {
      if (happened) notify([happened, ended()].join("\n").trim());
      restart(tab);
    },
    /** The rows of a search are still there; a plain list is loaded again. */
    closeCase() {
      notify("");
      if (search && search.kind !== "concern") open(undefined);
      else restart(status);
    },
    actions,
    projects,
    note,
    notify,
    word,
    setWord,
    opened,
    open,
    lastOpened,
    scrolled,
    /** Another tab, project or person. A word in the search box goes along. */
    show(changed: Partial<Query>) {
      notify(word.trim() ? "" : ended());
      return ask({ ...changed, search: word.trim() ? simpleSearch(word) : undefined });
    },
    /** The search in force, in another status, and maybe in all companies. */
    searchIn: (status: Status, inAll: boolean) =>
      ask({ status, ...(inAll && { projectId: ALL, returnsTo: worklist.list.query.projectId }) }),
    search(search?: Search) {
      notify("");
      // An advanced search is not about the word in the box.
      if (search?.kind !== "simple") setWord("");
      return ask({ search });
    },
  };
}

export type InboxState = ReturnType<typeof useInbox>;
