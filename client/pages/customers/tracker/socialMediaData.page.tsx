import { Button } from "@mantine/core";
import { IconArrowLeft, IconGauge, IconLanguage, IconRefresh } from "@tabler/icons-react";
import { useState } from "react";
import type { Answer } from "../../../../contract/subjects";
import { redirectToBackPage } from "../../../common/navigation/back-page";
import { asOperation } from "../../../common/request/answer-texts";
import { useService } from "../../../common/request/use-service";
import { contextAsNumbers } from "../../../common/signed-in/user";
import { Markup } from "../../../common/texts/markup";
import type { Alias } from "../../../common/texts/use-aliases";
import { openInnerPage } from "../../../frame/inner-page";
import { namedByMenu } from "../../../frame/side-menu-entries";
import { type Column, DataGrid, StatusBadge } from "../../../parts/grid";
import { IconButton } from "../../../parts/icon-button";
import { ListPage, Panel } from "../../../parts/list-page";
import { ChooseFirst } from "../page-parts";
import { rowsOfPage } from "../row-window";
import { handedOver, type Subject } from "./hand-over";
import { LanguageDialog, ScoreDialog } from "./post-dialogs";
import classes from "./posts.module.css";
import { useTrackerAliases } from "./use-tracker-aliases";
import { WindowPager } from "./window-pager";

type Post = Required<Answer<"restListenWsUrl", "getSearchResult">>["columns"][number];

function usePosts({ id, sourceType, commentText }: Subject, page: number, searchLanguage: string) {
  const [startPage, endPage] = rowsOfPage(page);
  const body = {
    id,
    ...contextAsNumbers(),
    sourceType,
    resultValue: "filterId",
    searchedTopic: commentText || "null",
    startPage,
    endPage,
    updatedPost: "null",
    advancedSearchWord: "null",
    commentValue: "null",
    searchLanguage,
    sortType: "null",
    searchType: "null",
    analyticValue: "null",
  };
  return useService("restListenWsUrl", "getSearchResult", body, {
    empty: [200],
    ...asOperation("getSearchResult"),
  });
}

function ScoreCell({ post }: { post: Post }) {
  const score = Math.trunc(post.positiveScore) - Math.trunc(post.negativeScore);
  return (
    <span className={classes.postScore}>
      <StatusBadge tone={score > 0 ? "good" : score < 0 ? "bad" : "neutral"}>{score}</StatusBadge>
      &nbsp;&nbsp;<small>{post.wordCountScore}</small>
    </span>
  );
}

const columnsOf = (alias: Alias): Column<Post>[] => [
  {
    header: alias("commentDate", "Comment Date"),
    value: (post) => Date.parse(post.commentPostedOn),
    cell: (post) => <span className={classes.postDate}>{post.commentPostedOn}</span>,
  },
  {
    header: alias("commentText", "Comment Text"),
    value: (post) => post.commentText,
    cell: ({ highlightedText: marked, commentText }) =>
      marked && marked !== "null" ? (
        <span className={classes.marked}>
          <Markup>{marked}</Markup>
        </span>
      ) : (
        commentText
      ),
    stays: true,
  },
  { header: "Score", cell: (post) => <ScoreCell post={post} />, stays: true, narrow: true },
];

function Posts({ subject, alias }: { subject: Subject; alias: Alias }) {
  const [page, setPage] = useState(1);
  const [language, setLanguage] = useState("");
  const [dialog, setDialog] = useState<"score" | "language">();
  const posts = usePosts(subject, page, language);
  const tools = (
    <span>
      <IconButton icon={IconGauge} label="Score" onClick={() => setDialog("score")} />
      <IconButton
        icon={IconLanguage}
        label={alias("swicthLanguages", "Switch Language")}
        onClick={() => setDialog("language")}
      />
      <IconButton icon={IconRefresh} label={alias("refresh", "Refresh")} onClick={posts.reload} />
    </span>
  );
  const frame = { alias, onClose: () => setDialog(undefined) };
  const choose = (chosen: string) => {
    setLanguage(chosen);
    setPage(1);
  };
  return (
    <Panel
      id="divTrackerGridData"
      title={<span id="socialSearchName">{subject.heading}</span>}
      actions={tools}
    >
      <DataGrid
        key={`${page} ${language}`}
        label={subject.heading}
        query={posts}
        rows={(answer) => answer.columns}
        rowKey={(post) => post.projectDataId}
        pageSize={6}
        columns={columnsOf(alias)}
      />
      {(page > 1 || Boolean(posts.data?.columns?.length)) && (
        <WindowPager page={page} count={posts.data?.columns?.length} onPage={setPage} alias={alias} />
      )}
      <ScoreDialog {...frame} opened={dialog === "score"} subject={subject} />
      <LanguageDialog {...frame} opened={dialog === "language"} onChoose={choose} />
    </Panel>
  );
}

function ListeningResults() {
  const [subject] = useState(handedOver);
  const alias = useTrackerAliases("1", "Please , map the language for this project");
  const back = (
    <Button variant="default" leftSection={<IconArrowLeft size={18} />} onClick={redirectToBackPage}>
      {alias("back", "Back")}
    </Button>
  );
  return (
    <ListPage {...namedByMenu("Social Media Data")} actions={subject && back}>
      {subject ? (
        <Posts subject={subject} alias={alias} />
      ) : (
        <ChooseFirst message="Please choose a tracked person or search for a text first." page="poitracker" />
      )}
    </ListPage>
  );
}

openInnerPage(<ListeningResults />, "Orvix - Social Media Data");
