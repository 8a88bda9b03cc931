/*
 * Lists the invite codes of the chosen project and opens a dialog to edit one of them. The codes
 * are loaded once the project is known; until then the grid shows the state of the project list. A
 * row's actions store the clicked code, with a flag if it is to be stopped or opened again, and
 * that stored code opens the dialog. While it is open, the code is looked up in the current list
 * at each render, so the form works with the latest used count.
 */
import { Code } from "@mantine/core";
import { useState } from "react";
import { publicPage } from "../../common/navigation/top-page";
import { asOperation } from "../../common/request/answer-texts";
import { type Query, useService } from "../../common/request/use-service";
import { shownDay, toIsoDay } from "../../common/texts/days";
import { text } from "../../common/texts/labels";
import { DialogFrame } from "../../parts/dialog-frame";
import { type Column, DataGrid, labelledGridTexts, rowActions } from "../../parts/grid";
import { Panel } from "../../parts/list-page";
import { onDemand } from "../../parts/on-demand";
import type { InviteCode } from "./invite-code-form";
import { root } from "./messages";

/**
 * Loaded on demand. `InviteCode` comes in as a type only, so importing it doesn't pull the form's
 * code into this module.
 */
const InviteCodeForm = onDemand(async () => (await import("./invite-code-form")).InviteCodeForm);

const dayColumn = (
  headerId: string,
  header: string,
  field: "issueDate" | "expiryDate",
): Column<InviteCode> => ({
  headerId,
  header,
  minWidth: 115,
  narrow: true,
  // ISO days sort correctly as text, which the displayed form need not do. A row without a
  // readable day counts as empty text.
  value: (row) => toIsoDay(row[field]) ?? "",
  cell: (row) => shownDay(row[field]),
});

const title = text("inviteCode_code", "Invite Code");

/**
 * A function, because the row actions need the page's `edit`. The grid's first sort names its
 * column by number, so a column added in front would shift it.
 */
const columnsOf = (edit: (row: InviteCode, isSwitch?: boolean) => void): Column<InviteCode>[] => [
  {
    headerId: "thUserType",
    header: text("inviteCode_usertype", "User Type"),
    minWidth: 80,
    value: (row) => row.userType,
  },
  {
    headerId: "thInviteCode",
    header: title,
    minWidth: 110,
    stays: true,
    value: (row) => row.inviteCode,
    // One click selects the whole code for copying, and it isn't broken over two lines.
    cell: (row) => <Code style={{ whiteSpace: "nowrap", userSelect: "all" }}>{row.inviteCode}</Code>,
  },
  { headerId: "thReporting", header: text("inviteCode_reportTo", "Report To"), value: (row) => row.reportTo },
  {
    headerId: "thLimit",
    header: text("inviteCode_limit", "Register Limit"),
    minWidth: 100,
    value: (row) => row.limit,
  },
  {
    headerId: "thUserLimit",
    header: text("inviteCode_usedLimit", "Used Limit"),
    minWidth: 100,
    value: (row) => row.usedLimit,
  },
  dayColumn("thIssueDate", text("inviteCode_issueDate", "Issue Date"), "issueDate"),
  dayColumn("thExpiryDate", text("inviteCode_expiryDate", "Expiry Date"), "expiryDate"),
  {
    headerId: "thLimitIncrease",
    ...rowActions<InviteCode>({
      name: (row) => row.userType,
      // Passes the row alone, so that a further argument from the grid could never be taken for
      // `isSwitch`.
      edit: (row) => edit(row),
      toggle: {
        isActive: (row) => row.active === "Y",
        // Stopping and opening again both come this way. The form tells them apart by the row's
        // `active` and fills in a limit only for stopping.
        onClick: (row) => edit(row, true),
        labels: [text("default_Deactivate", "Deactivate"), "Limit"],
      },
    }),
    stays: false,
  },
];

interface Props {
  /** The list that the project is chosen from. */
  projects: Query<unknown>;
  /**
   * Undefined and 0 both count as no project, and then there are no parameters to load codes with.
   */
  projectId?: number;
  isOlder?: boolean;
}

export function InviteCodes({ projects, projectId, isOlder }: Props) {
  // Until the client's own projects are there, it is one of the client before.
  const isKnown = projectId && !projects.isPrevious;
  // While the project isn't known, the grid gets the project query in place of this one, for its
  // state alone. Its data is taken out there, because `rows` reads `inviteCode` from the answer of
  // this call.
  const list = useService(
    root,
    "loadInviteCodeList",
    isKnown ? { projectId: String(projectId) } : undefined,
    asOperation("loadInviteCodeList"),
  );
  // The row as it was when clicked, which still serves if the code is no longer in the list. The
  // flag also decides the form's key: if the used count goes from 3 to 4 while a code is being
  // stopped, the form starts anew with "4". In a plain edit the key doesn't change, so typed
  // values survive a reload.
  const [opened, setOpened] = useState<{ code: InviteCode; isSwitch?: boolean }>();
  // Somebody may have registered since it was opened.
  const edited =
    list.data?.inviteCode.find(({ inviteCodeId }) => inviteCodeId === opened?.code.inviteCodeId) ??
    opened?.code;
  // With nothing opened, `edited` is undefined as well, which closes the dialog and removes the
  // form.
  const close = () => setOpened(undefined);
  return (
    <Panel id="invitecodetable" title={title}>
      <p>
        {text("inviteCode_where", "Send people their code together with this address, where they enter it:")}{" "}
        <Code style={{ overflowWrap: "anywhere", userSelect: "all" }}>
          {publicPage("pages/registerInviteCode")}
        </Code>
      </p>
      <p>
        {text("people_whoAnswers", "Team leads and managers read and answer all reports of their company.")}
      </p>
      <DataGrid
        label={title}
        query={isKnown ? list : { ...projects, data: undefined }}
        rows={(answer) => answer.inviteCode}
        columns={columnsOf((code, isSwitch) => setOpened({ code, isSwitch }))}
        initialSort={{ column: 1 }}
        texts={labelledGridTexts()}
        {...(isOlder ? { search: true, pageSizes: true } : { pageSize: false })}
      />
      <DialogFrame
        id="Confirm_msgEdit"
        title={text("inviteCode_edit_model", "Edit Invite Code Details")}
        opened={Boolean(edited)}
        onClose={close}
        persistent
      >
        {edited && (
          <InviteCodeForm
            // The limit that stops the code is its used count.
            key={opened?.isSwitch ? edited.usedLimit : undefined}
            code={edited}
            isSwitch={opened?.isSwitch}
            isOlder={isOlder}
            onClose={close}
          />
        )}
      </DialogFrame>
    </Panel>
  );
}
