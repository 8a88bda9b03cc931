/*
 * Finds the members of one school and opens the chosen one for editing. The form values feed the
 * search, CellGrid lists the answer, and its edit action loads the full record into the member
 * state, which mounts MemberForm. That state carries its own client and school list, because the
 * search form can be cleared while a member is still open.
 */
import { useForm } from "@mantine/form";
import { useState } from "react";
import type { CellRow } from "../../../../contract/people";
import { showError } from "../../../common/screen/dialogs";
import { openInnerPage } from "../../../frame/inner-page";
import { none } from "../../../parts/form/options";
import { rowActions } from "../../../parts/grid";
import { ListPage } from "../../../parts/list-page";
import { onDemand } from "../../../parts/on-demand";
import { getPoiDetailsById } from "../person-requests";
import { usePickLists } from "../pick-lists";
import { Picker, useClients, useProjects } from "../pickers";
import { CellGrid } from "./cell-grid";
import { cellOf, noDetails, useCellSearch } from "./cell-search";
import type { Member } from "./member-form";
import { SearchForm } from "./search-form";

/**
 * The form's module is fetched on demand through a dynamic import, which keeps it out of the
 * page's first load.
 */
const MemberForm = onDemand(async () => (await import("./member-form")).MemberForm);

const detailLabels = {
  firstname: "First Name",
  lastname: "Last Name",
  email: "Email Id",
  loginname: "Login Name:",
};
/**
 * Must equal the service's column names exactly. The list only selects; the order on screen is
 * that of the first row.
 */
const shownCells = ["FIRST NAME", "LAST NAME", "USER EMAILID", "REPORT TO EMAIL", "ACTIVE"];
const name = (row: CellRow) => `${cellOf(row, "FIRST NAME")} ${cellOf(row, "LAST NAME")}`;

/**
 * Fetches the record behind a row and keeps it with the ids it was loaded under. Without a record
 * the result is undefined, and the caller opens nothing.
 */
async function loadMember(row: CellRow, clientId: string, projectId: string): Promise<Member | undefined> {
  const scope = { clientId, userId: cellOf(row, "USERID") ?? none, projectId };
  const record = await getPoiDetailsById(cellOf(row, "POIID") ?? none, scope);
  return record && { record, scope };
}

function ManageUser() {
  const form = useForm({ initialValues: { ...noDetails, clientId: none, projectId: none } });
  const { clientId, projectId: picked, ...details } = form.values;
  const clients = useClients();
  const projects = useProjects(clientId, picked);
  const search = useCellSearch();
  // Holds the school options as they were on opening, since the live ones follow the client
  // picker.
  const [member, setMember] = useState<Member & { projects: typeof projects.options }>();
  // An open form outlives "Clear", and keeps the lists of its client.
  const listsOf = member?.scope.clientId ?? clientId;
  // Prefers the open member's client to the picked one. After "Clear" the picker is back to none,
  // yet the form still gets the lists for its own client; with neither there is no request.
  const lists = usePickLists(listsOf === none ? undefined : { clientId: listsOf, projectId: none });

  // Another client makes both the results and an open form obsolete, so both are dropped here,
  // unlike in clearDetails.
  const loadProjectByClientId = (value: string) => {
    form.setFieldValue("clientId", value);
    search.send();
    setMember(undefined);
  };
  // The text fields are optional here; the school is what the search insists on.
  const searchDetails = () =>
    projects.value === none
      ? showError("Please select search Client & School.")
      : search.send({ imode: "6", ...details, clientId, projectId: projects.value });
  // Resets the form and the results but leaves member alone, so unsaved edits in an open form are
  // kept.
  const clearDetails = () => {
    form.reset();
    search.send();
  };
  const editUser = async (row: CellRow) => {
    // The school is read from the search that produced the rows, because the picker may have moved
    // on since. The client can come from the form, as changing it discards the rows.
    const found = await loadMember(row, clientId, String(search.body?.projectId));
    // A record that gives a reason against changing it is answered with that reason instead of a
    // form. For the others the key on MemberForm is the person's id, so editing someone else
    // starts a fresh form.
    if (found?.record.whyUnchangeable) void showError(found.record.whyUnchangeable);
    else if (found) setMember({ ...found, projects: projects.options });
  };

  return (
    <ListPage title="Manage User">
      <SearchForm form={form} detailLabels={detailLabels} onSearch={searchDetails} onClear={clearDetails}>
        <Picker {...clients} value={clientId} onChange={loadProjectByClientId} />
        <Picker
          label="Select School"
          {...projects}
          disabled={clientId === none}
          onChange={(value) => form.setFieldValue("projectId", value)}
        />
      </SearchForm>
      <CellGrid
        search={search}
        only={shownCells}
        pageSize={5}
        actions={rowActions({ header: "ACTION", name, edit: editUser, editLabel: "Edit" })}
      />
      {member && (
        <MemberForm
          key={member.record.poiId}
          member={member}
          lists={lists}
          projects={member.projects}
          onClose={() => setMember(undefined)}
        />
      )}
    </ListPage>
  );
}

openInnerPage(<ManageUser />, "Manage User");
