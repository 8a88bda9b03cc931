/*
 * Shows the dashboard with its choices of company and category type, and opens itself as an inner
 * page when the module is run. The choices make up a Scope; each new Scope starts a load through
 * useLatest, and the finished Board goes to BoardView. An old board stays in view, marked as
 * outdated, until the next one arrives, and also if that load fails. The company list is a
 * separate request, repeated so that its numbers keep step with the board.
 */
import { NativeSelect } from "@mantine/core";
import { IconPlusMinus } from "@tabler/icons-react";
import { useEffect, useEffectEvent, useMemo, useState } from "react";
import type { WantedCategoryType } from "../../../contract/dashboards";
import type { Envelope } from "../../../contract/endpoint";
import { track, trackOutcome } from "../../common/analytics";
import type { RequestFailed } from "../../common/request";
import { useService } from "../../common/request/use-service";
import { showLostNetwork } from "../../common/screen/dialogs";
import { restored } from "../../common/signal";
import { companyName } from "../../common/signed-in/company";
import { isStakeholder, ownProjectsRequest, requestContext } from "../../common/signed-in/user";
import { labels, text, withColon } from "../../common/texts/labels";
import { openInnerPage } from "../../frame/inner-page";
import { loadCharts } from "../../parts/chart/chart";
import { keyedOptions, type Option, toOptions, withPlaceholder } from "../../parts/form/options";
import { ListPage } from "../../parts/list-page";
import { NotLoaded } from "../../parts/not-loaded";
import { BoardView } from "./dashboard/board";
import classes from "./dashboard/dashboard.module.css";
import { type Board, loadProjectGroups, type Scope } from "./dashboard/loading";
import { useLatest } from "./use-latest";

const withAll = (options: Option[]) => withPlaceholder(text("default_all", "All"), options);

/** The picker's entries. It starts on the session's project, or on all where that is not among them. */
function useProjects() {
  const { projectId } = requestContext();
  const { data, reload } = useService("restAdminWsUrl", "loadUserProjects", ownProjectsRequest(), {
    onSettled(answer?: Envelope, error?: RequestFailed) {
      trackOutcome("loadUserProject")(answer);
      if (error) showLostNetwork("stay", error);
    },
  });
  // Projects marked isOnlyEscalated are not offered, so a session project of that kind counts as
  // not listed below.
  const own = data?.projects.filter(({ isOnlyEscalated }) => !isOnlyEscalated);
  const projects = toOptions(own, ({ projectId, projectName, voxtrelCount }) => [
    projectId,
    `${projectName} - ${voxtrelCount}`,
  ]);
  // An empty list counts as listing it, so the session's project holds while the list is loading.
  // Once projects 3 and 5 have come and the session has 12, the first choice turns into "-1".
  const isListed = projects.length === 0 || projects.some(({ value }) => value === projectId);
  return { projects, first: isListed ? projectId : "-1", reload };
}

function CategoryTypeChoice({
  value,
  onChange,
}: {
  value: WantedCategoryType;
  onChange(value: WantedCategoryType): void;
}) {
  const types = withAll(keyedOptions(labels().categoryTypes));
  return (
    <NativeSelect
      id="categorywisedashboardselect"
      aria-label={text("categoryType", "Category Type")}
      title={text("categoryType", "Category Type")}
      leftSection={<IconPlusMinus size={16} />}
      leftSectionPointerEvents="none"
      data={types}
      value={value}
      onChange={({ target }) => {
        // The options are drawn from `types` in the same order, so the selected index finds the
        // label that the user saw.
        track("thrumwellPage", {}, `${types[target.selectedIndex]?.label} Dropdown Selected`);
        onChange(target.value as WantedCategoryType);
      }}
    />
  );
}

function Dashboard() {
  const { projects, first, reload } = useProjects();
  // Undefined until the user picks, so that `picked` follows `first` when the list arrives; after
  // that the user's choice wins.
  const [chosen, setChosen] = useState<string>();
  // Stakeholders do not get the category choice further down, so for them this start value is
  // final.
  const [categoryType, setCategoryType] = useState<WantedCategoryType>(isStakeholder() ? "Positive" : "-1");
  const picked = chosen ?? first;
  // The object must stay the same one while the choices do: the effect below runs for each new
  // object, and isOutdated compares by identity. Built anew in each render, it would load without
  // end.
  const scope = useMemo((): Scope => {
    const isAllProjects = picked === "-1";
    // With all projects wanted, the session's project is still sent along, and isAllProjects tells
    // the two cases apart.
    return { projectId: isAllProjects ? requestContext().projectId : picked, isAllProjects, categoryType };
  }, [picked, categoryType]);
  const loads = useLatest<Board>();
  // As an effect event it sees the current board and reload without making the effect depend on
  // them. The first load leaves the list alone, since useProjects has just requested it.
  const load = useEffectEvent((wanted: Scope) => {
    // The numbers beside the companies are counted again with the charts.
    if (loads.value) reload();
    // The chart code is fetched alongside the board, not after it, so neither waits for the other.
    void loads.run(() => loadProjectGroups(wanted));
    void loadCharts();
  });
  useEffect(() => load(scope), [scope]);
  const board = loads.value;
  // Safari breaks off what a page is loading, and even what it is drawing, when it is left. A board loads anew by itself.
  useEffect(() => (board ? undefined : restored.subscribe(() => location.reload())), [board]);
  // Once shown, the choice of groups stays, also for a project with only one.
  const [showsGroups, setShowsGroups] = useState(false);
  // Set while rendering, so the choice is there the first time the board is drawn; the check of
  // showsGroups keeps this from repeating.
  if (!showsGroups && board && board.frame.groups.length > 1) setShowsGroups(true);
  // A single project is shown by name without a picker; with none, for instance while the list is
  // loading, neither appears.
  const choices = (
    <div className={classes.choices}>
      {projects.length === 1 && <span className={classes.company}>{companyName(projects[0]?.value)}</span>}
      {projects.length > 1 && (
        <div id="manageDashboardByProjects">
          <label id="lblProject" htmlFor="projectId">
            {withColon(text("default_ClientRealName", "Company Name"))}
          </label>
          <NativeSelect
            id="projectId"
            data={withAll(projects)}
            value={picked}
            onChange={({ target }) => setChosen(target.value)}
          />
        </div>
      )}
      {!isStakeholder() && <CategoryTypeChoice value={categoryType} onChange={setCategoryType} />}
    </div>
  );
  // An error takes the page only when there is no board to keep. A board with another frame key
  // mounts BoardView afresh, which drops its inner state.
  return (
    <ListPage title={text("menu_dashboard", "Dashboard")} actions={choices}>
      {board ? (
        <BoardView
          key={board.frame.key}
          board={board}
          loads={loads}
          onGo={reload}
          showsGroups={showsGroups}
          isOutdated={board.frame.scope !== scope}
        />
      ) : loads.error ? (
        <NotLoaded message={loads.error} />
      ) : (
        <div aria-busy="true" className={classes.stale} />
      )}
    </ListPage>
  );
}

openInnerPage(<Dashboard />, text("menu_dashboard", "Dashboard"));
