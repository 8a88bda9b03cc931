/*
 * Shows the custom model assignments in a searchable grid, together with a form that adds or edits
 * one of them. The form state is created in `Assignments` and shared: `edit` fills it,
 * `AssignmentForm` works on it, and the grid takes its `modelDetailId` as the current row. A
 * status change goes another way, straight from the row to `save`, and does not touch the form.
 */
import { asOperation } from "../../../common/request/answer-texts";
import { save } from "../../../common/request/save";
import { useService } from "../../../common/request/use-service";
import { confirmation } from "../../../common/screen/dialogs";
import { contextAsTexts } from "../../../common/signed-in/user";
import { openInnerPage } from "../../../frame/inner-page";
import { namedByMenu } from "../../../frame/side-menu-entries";
import { focusField, openRecord } from "../../../parts/form/record-form";
import { rowActions, type SearchedColumn } from "../../../parts/grid";
import { ListPage, Panel } from "../../../parts/list-page";
import { isActive, type RowOf, root, SearchableList, statusVerb } from "../common";
import { AssignmentForm, blank, useAssignmentForm } from "./assignment-form";
import { CurrentId } from "./current-id";

type Assignment = RowOf<typeof root, "getModelDetailList", "modelDetailsList">;

const labels = {
  grid: "Custom Model Assignment List",
  showInactive: "Show Inactive Custom Model",
  search: "Search Custom Model Assign",
};
const columns: SearchedColumn<Assignment>[] = [
  { header: "Client Name", value: (row) => row.clientName, stays: false },
  { header: "Project Name", value: (row) => row.projectName },
  { header: "Model Name", value: (row) => row.modelName, stays: true },
];
const nameOf = (row: Assignment) => `'${row.modelName}' in '${row.projectName}'`;

/**
 * Sends the row's present `active` value, not the wanted one, so the request and the verb in the
 * question both start from the status that was loaded.
 */
const changeStatus = (row: Assignment) =>
  save(
    root,
    "statusUpdateModelDetail",
    { modelDetailId: row.modelDetailId, active: row.active },
    {
      ask: confirmation(`Do you want to ${statusVerb(row)} ${nameOf(row)}?`),
      ...asOperation("changeStatus"),
    },
  );

function Assignments() {
  const body = { ...contextAsTexts(), modelDetailId: "-1", active: "-1" };
  const list = useService(root, "getModelDetailList", body, asOperation("loadCustomModelAssignLists"));
  const form = useAssignmentForm();
  // Serves both ways into the form: the add button calls it without a row and gets `blank`, the
  // row action passes its row.
  const edit = (row?: Assignment) => {
    // Client, project and model ids become text, such as 7 to "7". `modelDetailId` stays as it is,
    // because `rowKey` and `current` have to give the same value for the same row.
    const record = row && {
      modelDetailId: row.modelDetailId,
      clientId: String(row.clientId),
      projectId: String(row.projectId),
      modelId: String(row.modelId),
    };
    openRecord(form, record ?? blank);
    focusField("clientId");
  };
  return (
    <ListPage
      {...namedByMenu("Model Assignment")}
      add={{ label: "Assign new custom model", onClick: () => edit() }}
    >
      <Panel title={labels.grid}>
        <SearchableList
          query={list}
          rows={(answer) => answer.modelDetailsList}
          rowKey={(row) => row.modelDetailId}
          current={form.values.modelDetailId}
          labels={labels}
          mode="some"
          searched={columns}
          moreColumns={(header) => [
            rowActions<Assignment>({
              header,
              name: nameOf,
              edit,
              toggle: { isActive, onClick: changeStatus },
            }),
          ]}
        />
      </Panel>
      <Panel
        title="Custom Model Assignment Detail"
        actions={<CurrentId label="Assignment id" id={form.values.modelDetailId} />}
      >
        <AssignmentForm form={form} />
      </Panel>
    </ListPage>
  );
}

openInnerPage(<Assignments />, "Model Assignment");
// Comes after the page is opened, so it replaces a title set during that call.
document.title = "Custom Model Assignment List";
