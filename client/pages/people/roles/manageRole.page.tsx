/*
 * Shows the roles of a client in a grid and opens a form beside it to add or edit one. The chosen
 * client drives everything: it decides whether roles are loaded, which grid is mounted and to whom
 * a new role goes. One state tells whether the form is open and for which row, and changing the
 * client closes it.
 */
import { useState } from "react";
import type { RoleRow } from "../../../../contract/people/roles";
import { asOperation } from "../../../common/request/answer-texts";
import { useService } from "../../../common/request/use-service";
import { showError } from "../../../common/screen/dialogs";
import { openInnerPage } from "../../../frame/inner-page";
import { labelOf, none } from "../../../parts/form/options";
import { Fields } from "../../../parts/form/record-form";
import type { Column } from "../../../parts/grid";
import { DataGrid, rowActions } from "../../../parts/grid";
import { ListPage, Panel } from "../../../parts/list-page";
import { statusColumn } from "../active-badge";
import { administration } from "../messages";
import classes from "../people.module.css";
import { onlyClient, Picker, useClients } from "../pickers";
import { RoleForm } from "./role-form";

/**
 * Built with the callback that opens the form, so the columns themselves hold no state.
 */
const columnsOf = (edit: (row: RoleRow) => void): Column<RoleRow>[] => [
  { header: "Client Name", stays: false, value: ({ role }) => role.clientName },
  {
    header: "Role Name",
    minWidth: 100,
    stays: true,
    // The plain text of the column, beside the styled element that `cell` draws from the same
    // name.
    value: ({ role }) => role.roleName,
    cell: ({ role }) => <span className={classes.roleName}>{role.roleName}</span>,
  },
  { header: "Module Name", minWidth: 160, value: ({ module }) => module?.managerName },
  statusColumn<RoleRow>("Status", ({ role }) => role.active),
  rowActions<RoleRow>({
    header: "Action",
    // Tells the row action which role it belongs to, since the label "Edit" is the same in all
    // rows.
    name: ({ role }) => role.roleName,
    edit,
    editLabel: "Edit",
  }),
];

function ManageRole() {
  const clients = useClients("Load Clients");
  // Stays undefined until somebody picks. The default is then derived anew at each render, so a
  // sole client stands chosen as soon as the list arrives, without an effect. Picking the
  // placeholder stores a value of its own, so the default does not spring back.
  const [picked, setPicked] = useState<string>();
  const clientId = picked ?? onlyClient(clients);
  // Undefined means that the form is closed, an empty object that it is open for a new role, and
  // an object with a row that this role is edited.
  const [edited, setEdited] = useState<{ row?: RoleRow }>();
  const isChosen = clientId !== none;
  const roles = useService(
    administration,
    "manageRole",
    isChosen ? { clientId } : undefined,
    asOperation("Get Manage Role", { 205: "Record Not Found" }),
  );
  // An open form belongs to a role of the former client, or would add its new role to the other
  // one, so it closes.
  const chooseClient = (value: string) => {
    setPicked(value);
    setEdited(undefined);
  };
  // A new role needs a client to go to, so without one there is a message instead of a form.
  const add = () => (isChosen ? setEdited({}) : showError("Please select client first."));
  // The form's key is the role's id, or 0 for a new one. Going from one row to another therefore
  // mounts a new form, which matters because its initial values are read on mounting. Pressing
  // "Add New Role" while a new role is being typed keeps the key 0 and the text.
  return (
    <ListPage title="Manage Role" split={Boolean(edited)} add={{ label: "Add New Role", onClick: add }}>
      <Panel>
        <div className={classes.stack}>
          <Fields columns>
            <Picker {...clients} value={clientId} onChange={chooseClient} />
          </Fields>
          {isChosen && (
            <DataGrid
              key={clientId}
              label="Roles"
              query={roles}
              rows={(answer) => answer.manageRole}
              rowKey={({ role }) => role.roleId}
              current={edited?.row?.role.roleId}
              search
              columns={columnsOf((row) => setEdited({ row }))}
            />
          )}
        </div>
      </Panel>
      {edited && (
        <RoleForm
          key={edited.row?.role.roleId ?? 0}
          row={edited.row}
          client={{ clientId: Number(clientId), clientName: labelOf(clients.options, clientId) ?? "" }}
          onClose={() => setEdited(undefined)}
        />
      )}
    </ListPage>
  );
}

openInnerPage(<ManageRole />, "Manage Role");
