import { Checkbox } from "@mantine/core";
import { IconMailForward, IconUsersGroup } from "@tabler/icons-react";
import { useState } from "react";
import type { ListedPerson } from "../../../../contract/people";
import { showError } from "../../../common/screen/dialogs";
import { currentUser } from "../../../common/signed-in/user";
import { text } from "../../../common/texts/labels";
import { openInnerPage } from "../../../frame/inner-page";
import { type Column, DataGrid, rowActions } from "../../../parts/grid";
import { IconButton } from "../../../parts/icon-button";
import { ListPage, Panel } from "../../../parts/list-page";
import { Note } from "../../../parts/note";
import { statusColumn } from "../active-badge";
import { caption, nameOf, typeName } from "../captions";
import classes from "../people.module.css";
import { getPoiDetailsById } from "../person-requests";
import { sessionScope, usePickLists } from "../pick-lists";
import { companyOf, recordLimit } from "./criteria";
import { sendCredentialsToUser } from "./send-credentials";
import { useUserList } from "./use-user-list";
import { type Shown, UserDialogs } from "./user-dialogs";
import { UserSearch } from "./user-search";

const columns = (edit: (row: ListedPerson) => void): Column<ListedPerson>[] => [
  { header: caption("firstName"), minWidth: 70, value: (row) => row.firstName },
  {
    header: caption("lastName"),
    minWidth: 80,
    stays: true,
    value: (row) => row.lastName,
    cell: (row) => (
      <>
        {row.lastName}
        {row.mark && <Note>{row.mark}</Note>}
      </>
    ),
  },
  { header: caption("classId"), value: (row) => row.className },
  { header: caption("grade"), minWidth: 110, value: typeName },
  rowActions({
    name: nameOf,
    edit,
    editEvent: "userSetUpPageEditUser",
  }),
  statusColumn(caption("active"), (row) => row.active),
];

/** Names those whom only an administrator can change. */
const textOfLeftOut = (people: ListedPerson[]) =>
  people.length > 0 &&
  text(
    "people_onlyAdministrator",
    "These entries stay as they are, since only an administrator can change them: {names}",
    { names: people.map(nameOf).join(", ") },
  );

interface SelectionProps extends Pick<ReturnType<typeof useUserList>, "ticked" | "selection"> {
  show(shown: Shown): void;
}

function SelectionActions({ ticked, selection, show }: SelectionProps) {
  const openBulkUpdateModel = () => {
    const others = ticked.filter(({ poiId }) => poiId !== currentUser().poiId);
    const people = others.filter(({ isReached }) => isReached);
    const leftOut = textOfLeftOut(others.filter(({ isReached }) => !isReached));
    selection.onChange(people.map(({ poiId }) => poiId));
    if (people.length > 0 || !leftOut) return show({ kind: "change", people, leftOut });
    void showError(leftOut);
  };
  return (
    <>
      {ticked.length > 1 && (
        <IconButton
          icon={IconUsersGroup}
          label={text("default_multiuserchanges", "Multiple User Changes")}
          data-button-name="userSetUpPageMultiUserChanges"
          onClick={openBulkUpdateModel}
        />
      )}
      {ticked.length > 0 && (
        <IconButton
          icon={IconMailForward}
          label={text("multipleUserReachout", "Send Login Credentials")}
          data-button-name="userSetUpPageSendLoginCred"
          onClick={() => sendCredentialsToUser(ticked)}
        />
      )}
    </>
  );
}

function UserSetup() {
  const user = currentUser();
  // Under single sign-on, people are managed in the organisation's directory.
  const isManagedHere = user.singleSignOn.toUpperCase() !== "Y";
  const canEdit = isManagedHere && !["", "TH", "ST"].includes(user.userTypeCode ?? "");
  const { query, search, onSearch, onWord, selection, ticked, ...list } = useUserList();
  const lists = usePickLists(sessionScope());
  const [shown, show] = useState<Shown>();
  const view = async ({ poiId }: ListedPerson) => {
    const record = await getPoiDetailsById(poiId);
    if (record) show({ kind: "view", record });
  };
  const title = text("default_userlist", "User Setup");
  const add = {
    label: text("people_addUser", "Add User"),
    title: text("default_addpoinew", "Add New User"),
    event: "userSetUpPageAddUser",
    onClick: () => show({ kind: "add", projectId: companyOf(search) }),
  };
  return (
    <ListPage title={title} add={canEdit && add}>
      <Panel>
        <div className={classes.stack}>
          <UserSearch
            search={search}
            lists={lists}
            onSearch={onSearch}
            onWord={onWord}
            canSend={isManagedHere}
          >
            {isManagedHere && <SelectionActions ticked={ticked} selection={selection} show={show} />}
          </UserSearch>
          <DataGrid
            label={title}
            query={query}
            rows={(answer) => answer.poi}
            rowKey={(row) => row.poiId}
            columns={columns(view)}
            pageSize={recordLimit}
            serverPaging={list.paging}
            selection={{ ...selection, allId: "selectall", allEvent: "userSetUpPageSelectAll" }}
            texts={{ info: `_START_–_END_ ${text("inbox_paginationof", "of")} _TOTAL_` }}
          />
          <Checkbox
            label={text("default_showinactiveusers", "Show inactive users")}
            data-button-name="userSetUpPageShowInactiveUsers"
            checked={list.showsInactive}
            onChange={() => list.setShowsInactive(!list.showsInactive)}
          />
        </div>
      </Panel>
      <UserDialogs shown={shown} show={show} lists={lists} canEdit={canEdit} />
    </ListPage>
  );
}

openInnerPage(<UserSetup />, text("default_poilist", "User List"));
