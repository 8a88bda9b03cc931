/*
 * Draws the rows of an import for two pages that differ in endpoint, columns and title. The
 * endpoint is the key to all of it: it selects an entry of the pages table and is also the
 * operation that is called. Both column sets are built from memberColumns through the column
 * helper, so a field added there appears on both pages.
 */
import type { ImportedRow } from "../../../../contract/people/imports";
import { asOperation } from "../../../common/request/answer-texts";
import { useService } from "../../../common/request/use-service";
import { requestContext } from "../../../common/signed-in/user";
import { type LabelKey, text } from "../../../common/texts/labels";
import { type Column, DataGrid } from "../../../parts/grid";
import { ListPage, Panel } from "../../../parts/list-page";
import classes from "../people.module.css";

/**
 * isRejected is excluded because it only colours the status cell and never forms a column of its
 * own.
 */
type Field = Exclude<keyof ImportedRow, "isRejected">;

/** The columns of both pages: the fixed header, the log page's label, and its text where the label is missing. */
const memberColumns: [field: Field, fixed: string, label: LabelKey, builtIn?: string][] = [
  ["firstName", "FIRSTNAME", "default_firstname"],
  ["middleName", "MIDDLENAME", "default_middelname"],
  ["lastName", "LASTNAME", "default_lastname"],
  ["gender", "SEX", "default_gender"],
  ["gradeName", "GRADE", "lblEmployeeCategory", "Employee Category"],
  ["className", "CLASS", "default_class"],
  ["cellPhone", "CELLPHONE", "default_cellphone"],
  ["email", "EMAIL", "default_email"],
  ["userType", "USERTYPENAME", "importbulkuser_loginType"],
  ["reportToEmail", "REPORTTOEMAIL", "importbulkuser_reporttoemail"],
  ["dob", "DOB", "default_dob"],
  ["address1", "ADDRESS1", "default_address1"],
  ["address2", "ADDRESS2", "default_address2"],
  ["city", "CITY", "default_city"],
  ["state", "STATE", "default_state"],
  ["zip", "ZIP", "default_zip"],
  ["notificationEmailId", "NOTIFICATIONEMAILID", "importbulkuser_usernotificationemailid"],
  ["schoolName", "SCHOOLNAME", "default_ClientRealName"],
];

/**
 * Email gets 240 instead of the usual 125 because addresses are long. Passing undefined rather
 * than false leaves the option unset for columns other than the last name.
 */
const column = (field: Field, header: string): Column<ImportedRow> => ({
  header,
  minWidth: field === "email" ? 240 : 125,
  stays: field === "lastName" || undefined,
  value: (row) => row[field],
});

/**
 * Translated headers, for the log page. A missing label falls back to builtIn, or to the fixed
 * header where there is none: gradeName becomes "Employee Category" and firstName becomes
 * "FIRSTNAME". This is a function so that the labels are looked up when the page is drawn and not
 * when the module loads.
 */
const logColumns = (): Column<ImportedRow>[] => [
  {
    ...column("processStatus", text("importbulkuser_processstatus", "Process Status")),
    minWidth: 200,
    // Only the look of the cell changes; the column's value stays the plain status text. The
    // spread has to come first, or its width of 125 would replace the 200 set here.
    cell: (row) => <span className={row.isRejected ? classes.rejected : undefined}>{row.processStatus}</span>,
  },
  { ...column("empId", text("lblEmployeeCode", "Emp ID")), narrow: true },
  ...memberColumns.map(([field, fixed, label, builtIn = fixed]) => column(field, text(label, builtIn))),
];

/**
 * Fixed headers, which ignore the label and builtIn entries: gradeName is "GRADE" here.
 */
const importedColumns = () => [
  column("clientId", "CLIENTID"),
  column("projectId", "PROJECTID"),
  ...memberColumns.map(([field, fixed]) => column(field, fixed)),
];

/**
 * The keys must equal the endpoint names, since ImportResults uses one value for both the lookup
 * and the request. Columns and titles are functions, so their texts are read at drawing time.
 */
const pages = {
  importUserDetailsWithLog: {
    columns: logColumns,
    title: () => text("importbulkuser_userimportlog", "User Import Log"),
    titleId: "lblUserImportLog",
  },
  importUserDetails: {
    columns: importedColumns,
    title: () => text("menu_successful_imports", "Successful Imports"),
    titleId: undefined,
  },
};

/** The rows of the latest import of people. */
export function ImportResults({ endpoint }: { endpoint: keyof typeof pages }) {
  // Only these three values of the context are sent, with projectId turned into a number for the
  // request.
  const { userId, clientId, projectId } = requestContext();
  const { columns, title, titleId } = pages[endpoint];
  const result = useService(
    "restDtsUtilityWsUrl",
    endpoint,
    { userId, clientId, projectId: Number(projectId) },
    asOperation(endpoint),
  );
  return (
    <ListPage title={title()} titleId={titleId}>
      <Panel id="divGridData">
        <DataGrid
          label={title()}
          query={result}
          rows={(answer) => answer.importedData}
          columns={columns()}
          pageSize={11}
        />
      </Panel>
    </ListPage>
  );
}
