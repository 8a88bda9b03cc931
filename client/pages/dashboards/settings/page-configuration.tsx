/*
 * Lets the user choose a project, group and page, and shows the editor for the rows that belong to
 * them. useChain turns the choices into four requests, each built from the result of those before;
 * useRound counts when the editor has to start afresh, and the count is its key. PageConfiguration
 * keeps the choices and the confirmed dialog details above the editor, so both outlive its new
 * starts. A chosen group alone loads nothing: it waits in `group` until it becomes `loadedGroup`.
 */
import { Button, NativeSelect } from "@mantine/core";
import { useState } from "react";
import { type AnswerTexts, asOperation } from "../../../common/request/answer-texts";
import { type Query, useService } from "../../../common/request/use-service";
import { ownProjectsRequest, requestContext } from "../../../common/signed-in/user";
import { useAliases } from "../../../common/texts/use-aliases";
import type { Option } from "../../../parts/form/options";
import { groupOptions, offeredOrFirst, option, projectOptions } from "../../../parts/form/options";
import { ListPage, Panel } from "../../../parts/list-page";
import { QueryError } from "../../../parts/not-loaded";
import type { Details } from "./drafts";
import { Editor } from "./editor";
import classes from "./settings.module.css";

const root = "restConfigureTitleWsUrl";

/**
 * Handed to alias as the second argument for these keys; for other keys that argument is
 * undefined.
 */
const builtIn = new Map([
  ["configureTitles", "Configure Titles"],
  ["project", "Project"],
  ["projectGroup", "Project Group"],
  ["forPage", "For Page"],
  ["go", "Go"],
]);

/**
 * Holds only what the user picked; a missing field leaves the choice to useChain.
 */
interface Chosen {
  project?: string;
  group?: string;
  page?: string;
  /** The group whose rows are loaded: a chosen one counts from the next "Go" or change of page. */
  loadedGroup?: string;
}

/** Until a list is there, it is taken to offer what is wanted, so that the next request need not wait for it. */
const pick = ({ data, error }: Query<unknown>, list: Option[], wanted: string) =>
  data || error ? offeredOrFirst(list, wanted) : wanted;

/** For the service: the first group of a project. */
const firstGroup = -1;

/** Projects, groups, page names and rows, each of the one before. */
function useChain(chosen: Chosen, projectsFailed: AnswerTexts["failure"]) {
  const { clientId, projectId: own } = requestContext();
  const projects = useService("restAdminWsUrl", "loadProjects", ownProjectsRequest(), {
    texts: { failure: projectsFailed },
  });
  const projectList = projectOptions(projects.data?.projects);
  const project = pick(projects, projectList, chosen.project ?? own);
  // Without a project its number would be meaningless, but no request is built from it then: the
  // groups ask for `project`, the names for hasGroups and the rows for pageName, which each depend
  // on it.
  const ofProject = { userId: -1, clientId, projectId: Number(project) };
  const groups = useService(
    "restAdminWsUrl",
    "loadProjectGroups",
    project ? ofProject : undefined,
    asOperation("getProjectGroups"),
  );
  const groupList = groupOptions(groups.data?.projects);
  // Only an answer with an empty list counts as having no groups. While the groups are still
  // loading, data is undefined and this holds, so the page names are requested at the same time.
  const hasGroups = project && groups.data?.projects.length !== 0;
  const names = useService(
    root,
    "getDistinctPageNameList",
    hasGroups ? { ...ofProject, projectGroupId: firstGroup } : undefined,
    asOperation("getDistinctPageNames"),
  );
  const pageList = (names.data?.distinctPageNameList ?? []).map(({ pageName }) => option(pageName));
  const pageName = hasGroups ? pick(names, pageList, chosen.page ?? "Thrumwell") : undefined;
  const loadedGroup = offeredOrFirst(groupList, chosen.loadedGroup);
  // The first group goes out as -1 instead of its own number. With groups 7 and 9 on offer, 7 is
  // sent as -1 and 9 as 9.
  const projectGroupId = loadedGroup === offeredOrFirst(groupList) ? firstGroup : Number(loadedGroup);
  const rows = useService(
    root,
    "loadConfigPageTitles",
    pageName ? { ...ofProject, pageConfigTitleId: -1, projectGroupId, pageName } : undefined,
    asOperation("getPagesConfigDetails"),
  );
  const group = offeredOrFirst(groupList, chosen.group);
  // False while the picker shows another group than the one the rows were requested for.
  const isLoaded = group === loadedGroup;
  return {
    queries: [projects, groups, names, rows],
    rows,
    projectList,
    groupList,
    pageList,
    project,
    group,
    pageName,
    isLoaded,
  };
}

/** The editor starts anew with other rows and on request. While a step back loads the same ones, it stays with what was typed. */
function useRound({ data, isLoading, reload }: Query<unknown>) {
  const [shown, setShown] = useState<{ data?: unknown; round: number }>({ round: 0 });
  // Set during rendering, so React renders again before the editor is drawn with the old key. The
  // stored data then equals the new, which ends the repetition.
  if (!isLoading && data !== shown.data) setShown({ data, round: shown.round + 1 });
  const startAnew = () => {
    reload();
    // Forgetting the data makes the next answer count as new even if it is the same object: round
    // 3 stays 3 during the load and becomes 4 once it ends. The reload must already show as
    // loading in the next render, or the old data would be taken for the answer.
    setShown({ round: shown.round });
  };
  return { round: shown.round, isStarting: isLoading && !shown.data, startAnew };
}

/** The two pages of this screen differ in what they say when the projects do not come. */
export function PageConfiguration({ projectsFailed }: { projectsFailed: AnswerTexts["failure"] }) {
  const [chosen, setChosen] = useState<Chosen>({});
  // Kept by row id and not emptied by another choice or by "Go", only by a save or Cancel.
  const [moreDetailsMap, setMoreDetailsMap] = useState<Record<number, Details>>({});
  const { query: labels, alias } = useAliases(requestContext().languageId, "langLabelRequest");
  const label = (key: string) => alias(key, builtIn.get(key));
  const { rows, group, pageName, ...chain } = useChain(chosen, projectsFailed);
  const { round, isStarting, startAnew } = useRound(rows);
  // The labels count as well, so the editor waits for them, and their failure is shown like that
  // of the other requests.
  const queries = [...chain.queries, labels];
  const failed = queries.find(({ error }) => error);
  const choice = (id: string, key: string, data: Option[], value = "", onChange: (value: string) => void) => (
    <NativeSelect
      id={id}
      data={data}
      value={value}
      label={label(key)}
      required
      onChange={({ target }) => onChange(target.value)}
    />
  );
  // With the shown group already loaded, the request would not change, so the rows are asked for
  // again. Otherwise the new loadedGroup changes the request by itself.
  const go = () => (chain.isLoaded ? startAnew() : setChosen({ ...chosen, loadedGroup: group }));
  // A new project drops the group and page chosen under the old one. A new page takes the shown
  // group along, as "Go" would. Below, a request that is loading without data comes before a
  // failure, and a failure before the editor, even if rows are there.
  return (
    <ListPage title="Config Page" breadcrumb={["Orvix", "Config Page"]}>
      <Panel title={label("configureTitles")}>
        <div className={classes.choices}>
          {choice("selProjectId", "project", chain.projectList, chain.project, (project) =>
            setChosen({ project }),
          )}
          {choice("selProjectGroup", "projectGroup", chain.groupList, group, (group) =>
            setChosen({ ...chosen, group }),
          )}
          {choice("selPageNames", "forPage", chain.pageList, pageName, (page) =>
            setChosen({ ...chosen, page, loadedGroup: group }),
          )}
          <Button id="btnGo" disabled={!pageName} onClick={go}>
            {label("go")}
          </Button>
        </div>
        {isStarting || queries.some(({ data, isLoading }) => isLoading && !data) ? (
          <div aria-busy="true" className={classes.none} />
        ) : failed ? (
          <QueryError of={failed} />
        ) : (
          rows.data && (
            <Editor
              key={round}
              label={label}
              moreDetailsMap={moreDetailsMap}
              pageName={pageName ?? ""}
              rows={rows.data.configurePage}
              onDetails={(id, details) => setMoreDetailsMap({ ...moreDetailsMap, [id]: details })}
              onSaved={() => setMoreDetailsMap({})}
              onCancel={() => {
                setMoreDetailsMap({});
                // The confirmed details live outside the editor, so a new start alone would bring
                // them back; hence they are emptied first.
                startAnew();
              }}
            />
          )
        )}
      </Panel>
    </ListPage>
  );
}
