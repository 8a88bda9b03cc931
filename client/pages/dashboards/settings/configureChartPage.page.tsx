/*
 * Shows the charts of one brand in a grid, where their visibility, size and type can be edited and
 * saved. The loaded rows are never altered: `changes` holds the edits by row id, and `stored`
 * holds those already saved. The grid shows the edits laid over the rows, and a save sends the
 * values before and after. `useGroupRows` keeps the chosen brand apart from the loaded one, so
 * picking a brand loads nothing until Reset, which also drops the edits.
 */
import { Button, NativeSelect } from "@mantine/core";
import { useEffect, useState } from "react";
import type { ConfigurePage } from "../../../../contract/dashboards";
import { trackOutcome } from "../../../common/analytics";
import { asOperation, operationFailed } from "../../../common/request/answer-texts";
import { save } from "../../../common/request/save";
import { useService } from "../../../common/request/use-service";
import { onShowMsgDialog } from "../../../common/screen/dialogs";
import { requestContext } from "../../../common/signed-in/user";
import { session } from "../../../common/stores";
import { openInnerPage } from "../../../frame/inner-page";
import { groupOptions } from "../../../parts/form/options";
import { FormButtons } from "../../../parts/form/record-form";
import { DataGrid } from "../../../parts/grid";
import { ListPage, Panel } from "../../../parts/list-page";
import { QueryError } from "../../../parts/not-loaded";
import { columnsOf, type Own, ownValuesOf } from "./chart-columns";

const root = "restConfigureTitleWsUrl";

/**
 * Makes parallel lists in which one index belongs to one row. Rows 7 and 9 with widths "50" and
 * "100" give `titleId` [7, 9] and `titleShowPercent` ["50", "100"]. A list that was filtered or
 * sorted by itself would assign values to the wrong charts.
 */
const listsOf = (rows: (ConfigurePage & Own)[]) => ({
  titleId: rows.map((row) => row.id),
  titleCode: rows.map((row) => row.titleCode),
  titleShow: rows.map((row) => row.isShown),
  titleShowPercent: rows.map((row) => row.width),
  defaultGraphType: rows.map((row) => row.type),
  titleShowHeight: rows.map((row) => row.height),
});

/**
 * Keyed by row id, with only the fields that were edited.
 */
type Changes = Record<number, Partial<Own>>;

function updateConfigPageDetails(rows: ConfigurePage[], changes: Changes, stored: Changes) {
  const { projectId, userId } = requestContext();
  // Later spreads win, so a saved value covers the loaded one. If a width was loaded as "50",
  // saved as "60" and then edited to "70", `before` has "60" and `sent` has "70". A row without an
  // entry spreads undefined, which adds nothing.
  const before = rows.map((row) => ({ ...row, ...ownValuesOf(row), ...stored[row.id] }));
  const sent = before.map((row) => ({ ...row, ...changes[row.id] }));
  const place = { projectId: Number(projectId), userId, pageName: "Thrumwell" };
  // The lists at the top level carry the new values, and `loaded` carries those from which the
  // edits started.
  const body = { ...place, ...listsOf(sent), loaded: listsOf(before) };
  const name = "insertUpdateUserConfigPageTitles";
  const texts = { 100: "Thrumwell Updated Successfully", failure: operationFailed(name) };
  return save(root, name, body, {
    texts,
    reload: false,
    // The answer can be absent, and the dialog then gets the message without a code.
    notify: (message, answer) => onShowMsgDialog(message, answer?.responseCode),
  });
}

/** The groups, and the rows of the one that was chosen at the last `load`. */
function useGroupRows() {
  const { clientId, userId, projectId } = requestContext();
  const groups = useService(
    "restAdminWsUrl",
    "loadProjectGroups",
    { projectId: Number(projectId) },
    asOperation("loadProjectGroups"),
  );
  const first = groups.data?.projects[0];
  // Follows the first group of the list, not the user's choice.
  useEffect(() => first && session.set("sessionGeoHTMLPageName", first.htmlName), [first]);
  // `chosen` is what the drop-down shows and `loaded` is the group that was last asked for. Both
  // stay undefined until the user acts, and the first group stands in for them.
  const [chosen, setChosen] = useState<number>();
  const [loaded, setLoaded] = useState<number>();
  const [groupId, loadedId] = [chosen ?? first?.projectGroupId, loaded ?? first?.projectGroupId];
  // While the list of groups is still loading, the rows are requested with -1. Once the list has
  // arrived empty there is no group to ask for, and the body becomes undefined.
  const query = useService(
    root,
    "loadUserConfigPageTitles",
    groups.data && !first
      ? undefined
      : {
          clientId,
          pageName: "Thrumwell",
          projectId: Number(projectId),
          // The service knows the first group by itself, so the rows need not wait for the list.
          projectGroupId: loaded ?? -1,
          pageConfigTitleId: -1,
          userId,
        },
    { onSettled: trackOutcome("loadUserConfig"), ...asOperation("loadUserConfigPageTitles") },
  );
  // For the same group the body would not change, so the query is reloaded explicitly. For another
  // group the new `loaded` value changes the body instead.
  const load = () => (groupId === loadedId ? query.reload() : setLoaded(groupId));
  return { groups, groupId, setChosen, query, load, isLoaded: groupId === loadedId };
}

function ChartSettings() {
  const { groups, groupId, setChosen, query, load, isLoaded } = useGroupRows();
  // The grid and the save both use this filtered list, so rows that are not shown are not sent
  // either.
  const rows = (query.data?.configurePage ?? []).filter(
    (row) => row.chartFlag === "Y" && row.fromUserConfig === "Y",
  );
  const [changes, setChanges] = useState<Changes>({});
  /** The changes that were saved since the rows were loaded. */
  const [stored, setStored] = useState<Changes>({});
  // `stored` is not needed here, because saved edits also remain in `changes` until a reset.
  const valuesOf = (row: ConfigurePage) => ({ ...row, ...ownValuesOf(row), ...changes[row.id] });
  // Both sets of changes are emptied together with the load, since they describe edits to the rows
  // that it replaces.
  const reset = () => {
    setChanges({});
    setStored({});
    load();
  };
  // `changes` is the value from the render in which Save was pressed. An edit made while the save
  // is under way is thus not marked as stored and goes out with the next save. A save without
  // success leaves `stored` as it was.
  const store = async () => (await updateConfigPageDetails(rows, changes, stored)) && setStored(changes);
  return (
    <ListPage title="Configure Charts">
      <Panel title="Chart List">
        <DataGrid
          id="chartSettingRowsId"
          label="Chart List"
          query={{ ...query, isLoading: query.isLoading || groups.isLoading }}
          rows={() => rows}
          rowKey={(row) => row.id}
          pageSize={false}
          sortable={false}
          columns={columnsOf(valuesOf, ({ id }, values) =>
            setChanges({ ...changes, [id]: { ...changes[id], ...values } }),
          )}
          toolbar={
            <NativeSelect
              id="projectGroupId"
              label="Brand:"
              miw={240}
              description={!isLoaded && "Reset shows the charts of this brand."}
              inputWrapperOrder={["label", "input", "description"]}
              data={groupOptions(groups.data?.projects)}
              value={groupId ?? ""}
              onChange={({ target }) => setChosen(Number(target.value))}
            />
          }
        />
        <QueryError of={groups} />
        <FormButtons>
          <Button variant="default" disabled={groupId === undefined} onClick={reset}>
            Reset
          </Button>
          <Button disabled={!query.data} onClick={store}>
            Save
          </Button>
        </FormButtons>
      </Panel>
    </ListPage>
  );
}

openInnerPage(<ChartSettings />, "Configure Charts");
