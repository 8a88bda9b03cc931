import { Code } from "@mantine/core";
import { lazy, Suspense, useState } from "react";
import { text } from "../../common/labels";
import { operationFailed } from "../../common/request/answer-texts";
import { useService } from "../../common/request/use-service";
import { DialogFrame } from "../../parts/dialog-frame";
import { type Column, DataGrid, labelledGridTexts, rowActions } from "../../parts/grid";
import { Panel } from "../../parts/list-page";
import type { InviteCode } from "./invite-code-form";
import { root } from "./result";

const InviteCodeForm = lazy(() => import("./invite-code-form"));

/** MM/DD/YYYY is shown, and sorted by its year first. */
const dayColumn = (header: string, field: "issueDate" | "expiryDate"): Column<InviteCode> => ({
  header,
  minWidth: 115,
  value: (row) => `${row[field].slice(6)} ${row[field]}`,
  cell: (row) => row[field],
});

export function InviteCodes({ projectId = -1, isOlder }: { projectId?: number; isOlder?: boolean }) {
  const list = useService(
    root,
    "loadInviteCodeList",
    { projectId: String(projectId) },
    { texts: { failure: operationFailed("loadInviteCodeList") } },
  );
  const [edited, setEdited] = useState<InviteCode>();
  const title = text("inviteCode_code", "Invite Code");
  const close = () => setEdited(undefined);
  const columns: Column<InviteCode>[] = [
    { header: text("inviteCode_usertype", "User Type"), minWidth: 80, value: (row) => row.userType },
    {
      header: title,
      minWidth: 110,
      keep: true,
      value: (row) => row.inviteCode,
      cell: (row) => <Code style={{ whiteSpace: "nowrap", userSelect: "all" }}>{row.inviteCode}</Code>,
    },
    { header: text("inviteCode_reportTo", "Report To"), value: (row) => row.reportTo },
    { header: text("inviteCode_limit", "Register Limit"), minWidth: 100, value: (row) => row.limit },
    { header: text("inviteCode_usedLimit", "Used Limit"), minWidth: 100, value: (row) => row.usedLimit },
    dayColumn(text("inviteCode_issueDate", "Issue Date"), "issueDate"),
    dayColumn(text("inviteCode_expiryDate", "Expiry Date"), "expiryDate"),
    {
      ...rowActions<InviteCode>({
        header: text("tableAction", "Action"),
        name: (row) => row.userType,
        edit: setEdited,
        editLabel: "editInviteCodeLimit",
        toggle: {
          isActive: (row) => row.active === "Y",
          onClick: setEdited,
          labels: [text("default_Deactivate", "Deactivate"), "Limit"],
        },
      }),
      keep: false,
    },
  ];
  return (
    <Panel id="invitecodetable" title={title}>
      <DataGrid
        label={title}
        query={list}
        rows={(answer) => answer.inviteCode}
        columns={columns}
        initialSort={{ column: 1 }}
        texts={labelledGridTexts()}
        {...(isOlder ? { search: true, pageSizes: [10, 25, 50, 100] } : { pageSize: false })}
      />
      <DialogFrame
        id="Confirm_msgEdit"
        title={text("inviteCode_edit_model", "Edit Invite Code Details")}
        opened={Boolean(edited)}
        onClose={close}
        persistent
      >
        <Suspense fallback={<div aria-busy="true" />}>
          {edited && <InviteCodeForm code={edited} isOlder={isOlder} onClose={close} />}
        </Suspense>
      </DialogFrame>
    </Panel>
  );
}
