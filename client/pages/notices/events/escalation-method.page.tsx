/*
 * Lists escalation methods beside a form that edits one of them. Each answer row packs a method's
 * steps into comma-joined columns; these are unpacked into a Method when a row is picked for
 * editing, and the Method then goes into the form that both panels share. Adding takes the same
 * path with a blank Method. The grid marks the row whose id the form holds, so form state drives
 * both sides of the page.
 */
import { useForm } from "@mantine/form";
import type { Answer } from "../../../../contract/subjects";
import { asOperation } from "../../../common/request/answer-texts";
import { save } from "../../../common/request/save";
import { useService } from "../../../common/request/use-service";
import { confirmation } from "../../../common/screen/dialogs";
import { contextAsNumbers } from "../../../common/signed-in/user";
import { openInnerPage } from "../../../frame/inner-page";
import { focusField, openRecord } from "../../../parts/form/record-form";
import { type Column, DataGrid, rowActions, useInactiveFilter } from "../../../parts/grid";
import { ListPage, Panel } from "../../../parts/list-page";
import { blankMethod, EscalationForm, type Method } from "./escalation-form";
import { splitIds } from "./event-record";

const root = "restConfigurationWsUrl";
type Row = Required<Answer<typeof root, "getEscalationDetailList">>["escalationDetails"][number];

/**
 * Turns one row into a form record by reading four comma-joined columns as parallel lists, matched
 * by position. The contact methods decide how many steps there are. With contactMethodId "3,5",
 * order "1,2" and maxAttempts "2", the steps are 3 with order 1 and 2 attempts, then 5 with order
 * 2 and empty attempts; a shorter column gives empty text instead of undefined.
 */
const methodOf = ({ headerId, headerName, active, ...steps }: Row): Method => ({
  id: headerId,
  name: headerName,
  active,
  steps: splitIds(steps.contactMethodId).map((method, i) => ({
    method,
    order: splitIds(steps.order)[i] ?? "",
    maxAttempts: splitIds(steps.maxAttempts)[i] ?? "",
    intervalDays: splitIds(steps.intervalDays)[i] ?? "",
  })),
});

/**
 * The request carries the flag the row has now, while the question names the opposite state: a row
 * with "Y" asks to deactivate and sends "Y".
 */
function statusChangeEscalationMethod({ headerId, headerName, active }: Row) {
  const { userId, clientId } = contextAsNumbers();
  const question = `Do you want to ${active === "Y" ? "deactivate" : "activate"} escalation method ${headerName} ?`;
  return save(
    root,
    "statusUpdateEscalationDetail",
    { userId, clientId, escalationHeaderId: headerId, active },
    {
      ask: confirmation(question, "Confirm_msg"),
      ...asOperation("statusChangeEscalationMethod"),
    },
  );
}

const columnsOf = (edit: (method: Method) => void): Column<Row>[] => [
  { header: "Esclation Method", value: (row) => row.headerName },
  { header: "Esclation Order", value: (row) => row.order },
  { header: "Max Attempts", value: (row) => row.maxAttempts },
  rowActions<Row>({
    name: (row) => row.headerName,
    edit: (row) => edit(methodOf(row)),
    toggle: { isActive: (row) => row.active === "Y", onClick: statusChangeEscalationMethod },
  }),
];

function EscalationMethods() {
  // Active and inactive methods are told apart in the browser by isShown, not by this request.
  const body = { userId: -1, clientId: contextAsNumbers().clientId, projectId: -1, active: "-1" };
  const list = useService(root, "getEscalationDetailList", body, asOperation("getEscalationMethodList"));

  // The literal text "null" is refused as a name just like an empty one.
  const form = useForm({
    initialValues: blankMethod(),
    validate: { name: (name) => (name === "" || name === "null" ? "Please enter escalation method." : null) },
  });
  // Serves both the row action and the add button. The record is put into the form first and the
  // name field gets the focus after that.
  const edit = (method: Method) => {
    openRecord(form, method);
    focusField("escalationName");
  };
  const inactive = useInactiveFilter({
    id: "isActiveEscalationMethod",
    label: "Show Inactive Escalation Method",
    onChange: list.reload,
  });
  // "OPTIONAL" is reserved for the event editor.
  const isShown = (row: Row) => row.headerName.toUpperCase() !== "OPTIONAL" && inactive.isShown(row);
  return (
    <ListPage
      title="Escalation Method List"
      breadcrumb={["Orvix", "Escalation Method"]}
      add={{ label: "Add New Escalation Method", onClick: () => edit(blankMethod()) }}
      split
    >
      <Panel>
        <DataGrid
          label="Escalation Method List"
          query={list}
          rows={(answer) => answer.escalationDetails.filter(isShown)}
          toolbar={inactive.checkbox}
          rowKey={(row) => row.headerId}
          current={form.values.id}
          columns={columnsOf(edit)}
          pageSize={6}
          search={{ id: "searchTextBox", hasButton: true, by: (row) => row.headerName }}
        />
      </Panel>
      <Panel title="Escalation Method Details">
        <EscalationForm form={form} />
      </Panel>
    </ListPage>
  );
}

openInnerPage(<EscalationMethods />, "Orvix - Escalation Method");
