import { Button, NativeSelect } from "@mantine/core";
import { useState } from "react";
import { type AnswerTexts, operationFailed } from "../../../common/request/answer-texts";
import { useService } from "../../../common/request/use-service";
import { requestContext } from "../../../common/user";
import { isAdminUser } from "../../../frame/session";
import type { Choice } from "../../../parts/form/multi-choice";
import { ListPage, Panel } from "../../../parts/list-page";
import { NotLoaded } from "../../../parts/not-loaded";
import type { Details } from "./drafts";
import { Editor } from "./editor";
import classes from "./settings.module.css";

const root = "restConfigureTitleWsUrl";
const failing = (operation: string) => ({ texts: { failure: operationFailed(operation) } });
const builtIn = new Map([
  ["configureTitles", "Configure Titles"],
  ["project", "Project"],
  ["projectGroup", "Project Group"],
  ["forPage", "For Page"],
  ["go", "Go"],
]);

/** A key without a text, such as the code of a thirteenth chart, stands for itself. */
function useLabels() {
  const { userId, clientId, projectId, languageId } = requestContext();
  const body = { userId: String(userId), projectId, clientId: String(clientId), langId: languageId };
  const query = useService("restAdminWsUrl", "langLabelRequest", body, failing("langLabelRequest"));
  const label = (key: string) =>
    query.data?.labelList.find((entry) => entry.label === key)?.aliasName || (builtIn.get(key) ?? key);
  return { query, label };
}

/** The wanted entry, or else the first. */
const among = (choices: Choice[], wanted?: string) =>
  (choices.find(({ value }) => value === wanted) ?? choices[0])?.value;

interface Chosen {
  project?: string;
  group?: string;
  page?: string;
  /** The group whose rows are loaded: a chosen one counts from the next "Go" or change of page. */
  loadedGroup?: string;
}

/** Projects, then groups, then page names, then rows: each is asked for once the one before is known. */
function useChain(chosen: Chosen, projectsFailed: AnswerTexts["failure"]) {
  const { userId, clientId, projectId: own } = requestContext();
  const projects = useService(
    "restAdminWsUrl",
    "loadProjects",
    { userId: isAdminUser() ? -1 : userId, clientId, projectId: -1 },
    { texts: { failure: projectsFailed } },
  );
  const projectList = (projects.data?.projects ?? []).map((one) => ({
    value: String(one.projectId),
    label: one.projectName,
  }));
  const project = among(projectList, chosen.project ?? own);
  const ofProject = { userId: -1, clientId, projectId: Number(project) };
  const groups = useService(
    "restAdminWsUrl",
    "loadProjectGroups",
    project ? ofProject : undefined,
    failing("getProjectGroups"),
  );
  const groupList = (groups.data?.projects ?? []).map((one) => ({
    value: String(one.projectGroupId),
    label: one.projectGroupName,
  }));
  const first = among(groupList);
  const names = useService(
    root,
    "getDistinctPageNameList",
    first ? { ...ofProject, projectGroupId: Number(first) } : undefined,
    failing("getDistinctPageNames"),
  );
  const pageList = (names.data?.distinctPageNameList ?? []).map(({ pageName }) => ({
    value: pageName,
    label: pageName,
  }));
  const pageName = among(pageList, chosen.page ?? "Thrumwell");
  const projectGroupId = Number(among(groupList, chosen.loadedGroup));
  const rows = useService(
    root,
    "loadConfigPageTitles",
    pageName ? { ...ofProject, pageConfigTitleId: -1, projectGroupId, pageName } : undefined,
    failing("getPagesConfigDetails"),
  );
  const group = among(groupList, chosen.group);
  const isLoaded = Number(group) === projectGroupId;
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

/** The two pages of this screen differ in what they say when the projects do not come. */
export function PageConfiguration({ projectsFailed }: { projectsFailed: AnswerTexts["failure"] }) {
  const [chosen, setChosen] = useState<Chosen>({});
  const [moreDetailsMap, setMoreDetailsMap] = useState<Record<number, Details>>({});
  const { query: labels, label } = useLabels();
  const { rows, group, pageName, ...chain } = useChain(chosen, projectsFailed);
  const queries = [...chain.queries, labels];
  const failed = queries.find(({ error }) => error);
  const choice = (id: string, key: string, data: Choice[], value = "", onChange: (value: string) => void) => (
    <NativeSelect
      {...{ id, data, value }}
      label={label(key)}
      withAsterisk
      onChange={({ target }) => onChange(target.value)}
    />
  );
  const go = () => (chain.isLoaded ? rows.reload() : setChosen({ ...chosen, loadedGroup: group }));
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
        {failed ? (
          <NotLoaded message={failed.error} onRetry={failed.reload} />
        ) : queries.some(({ isLoading }) => isLoading) ? (
          <div aria-busy="true" className={classes.none} />
        ) : (
          rows.data && (
            <Editor
              {...{ label, moreDetailsMap }}
              pageName={pageName ?? ""}
              rows={rows.data.configurePage}
              onDetails={(id, details) => setMoreDetailsMap({ ...moreDetailsMap, [id]: details })}
              onCancel={() => {
                setMoreDetailsMap({});
                rows.reload();
              }}
            />
          )
        )}
      </Panel>
    </ListPage>
  );
}
