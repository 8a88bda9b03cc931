import { Button, Checkbox, NativeSelect, Text, TextInput } from "@mantine/core";
import { useEffect, useState } from "react";
import type { ConfigurePage } from "../../../../contract/dashboards";
import { graphTypes, isGraphType, orEmpty } from "../../../../contract/panels";
import { trackOutcome } from "../../../common/analytics";
import { onShowMsgDialog } from "../../../common/dialogs";
import { asOperation, operationFailed } from "../../../common/request/answer-texts";
import { save } from "../../../common/request/save";
import { useService } from "../../../common/request/use-service";
import { session } from "../../../common/stores";
import { requestContext } from "../../../common/user";
import { openInnerPage } from "../../../frame/inner-page";
import { groupOptions } from "../../../parts/form/options";
import { FormButtons } from "../../../parts/form/record-form";
import { type Column, DataGrid } from "../../../parts/grid";
import { ListPage, Panel } from "../../../parts/list-page";
import { QueryError } from "../../../parts/not-loaded";
import { chartDisplayTitle } from "../engine/titles";
import { choicesOf } from "./choices";

const root = "restConfigureTitleWsUrl";

const ownValuesOf = (row: ConfigurePage) => ({
  isShown: row.showGraph !== "N",
  width: orEmpty(row.showPercent),
  height: orEmpty(row.showHeight),
  type: isGraphType(row.defaultGraphType) ? (row.defaultGraphType as string) : "-1",
});
type Own = ReturnType<typeof ownValuesOf>;

/** Where the dashboard shows another title for it, that stands below. */
function ChartName({ titleDisplay }: { titleDisplay: string }) {
  const shown = chartDisplayTitle(titleDisplay) ?? titleDisplay;
  return (
    <>
      {titleDisplay}
      {shown !== titleDisplay && (
        <Text size="xs" c="dimmed">
          {shown}
        </Text>
      )}
    </>
  );
}

function columnsOf(
  valuesOf: (row: ConfigurePage) => Own,
  change: (row: ConfigurePage, values: Partial<Own>) => void,
) {
  const size = (header: string, key: "width" | "height", unit: string): Column<ConfigurePage> => ({
    header,
    minWidth: 110,
    cell: (row) => (
      <TextInput
        aria-label={`${header}: ${row.titleDisplay}`}
        w={88}
        maxLength={3}
        inputMode="numeric"
        rightSection={unit}
        value={valuesOf(row)[key]}
        onChange={({ target }) => change(row, { [key]: target.value })}
      />
    ),
  });
  return [
    { header: "Chart", cell: ({ titleDisplay }) => <ChartName titleDisplay={titleDisplay} />, minWidth: 200 },
    {
      header: "View",
      minWidth: 60,
      cell: (row) => (
        <Checkbox
          aria-label={`View: ${row.titleDisplay}`}
          checked={valuesOf(row).isShown}
          onChange={({ target }) => change(row, { isShown: target.checked })}
        />
      ),
    },
    size("Width", "width", "%"),
    size("Height", "height", "px"),
    {
      header: "Chart Type",
      minWidth: 230,
      cell: (row) => (
        <NativeSelect
          aria-label={`Chart Type: ${row.titleDisplay}`}
          data={choicesOf({
            ...(!isGraphType(row.defaultGraphType) && { "-1": "-- Select --" }),
            ...graphTypes,
          })}
          value={valuesOf(row).type}
          onChange={({ target }) => change(row, { type: target.value })}
        />
      ),
    },
  ] satisfies Column<ConfigurePage>[];
}

function updateConfigPageDetails(rows: (ConfigurePage & Own)[]) {
  const { projectId, userId } = requestContext();
  const body = {
    projectId: Number(projectId),
    userId,
    pageName: "Thrumwell",
    titleId: rows.map((row) => row.id),
    titleCode: rows.map((row) => row.titleCode),
    titleShow: rows.map((row) => row.isShown),
    titleShowPercent: rows.map((row) => row.width),
    defaultGraphType: rows.map((row) => row.type),
    titleShowHeight: rows.map((row) => row.height),
  };
  const name = "insertUpdateUserConfigPageTitles";
  const texts = { 100: "Thrumwell Updated Successfully", failure: operationFailed(name) };
  return save(root, name, body, {
    texts,
    reload: false,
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
  useEffect(() => first && session.set("sessionGeoHTMLPageName", first.htmlName), [first]);
  const [chosen, setChosen] = useState<number>();
  const [loaded, setLoaded] = useState<number>();
  const [groupId, loadedId] = [chosen ?? first?.projectGroupId, loaded ?? first?.projectGroupId];
  const query = useService(
    root,
    "loadUserConfigPageTitles",
    loadedId === undefined
      ? undefined
      : {
          clientId,
          pageName: "Thrumwell",
          projectId: Number(projectId),
          projectGroupId: loadedId,
          pageConfigTitleId: -1,
          userId,
        },
    { onSettled: trackOutcome("loadUserConfig"), ...asOperation("loadUserConfigPageTitles") },
  );
  const load = () => (groupId === loadedId ? query.reload() : setLoaded(groupId));
  return { groups, groupId, setChosen, query, load, isLoaded: groupId === loadedId };
}

function ChartSettings() {
  const { groups, groupId, setChosen, query, load, isLoaded } = useGroupRows();
  const rows = (query.data?.configurePage ?? []).filter(
    (row) => row.chartFlag === "Y" && row.fromUserConfig === "Y",
  );
  const [changes, setChanges] = useState<Record<number, Partial<Own>>>({});
  const valuesOf = (row: ConfigurePage) => ({ ...row, ...ownValuesOf(row), ...changes[row.id] });
  const reset = () => {
    setChanges({});
    load();
  };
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
          <Button disabled={!query.data} onClick={() => updateConfigPageDetails(rows.map(valuesOf))}>
            Save
          </Button>
        </FormButtons>
      </Panel>
    </ListPage>
  );
}

openInnerPage(<ChartSettings />, "Configure Charts");
