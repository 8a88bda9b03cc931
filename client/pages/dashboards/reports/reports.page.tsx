/*
 * Lets a user pick a category, a report, a format and two dates, runs the report and shows its
 * output lower on the same page. `Reports` holds all choices in one form object, and the selects
 * and date fields send partial updates to it through `change`. Show Report goes through
 * `validateData` first; then `runOf` shapes the form for `runReport`. Only an address that comes
 * back is kept in state and handed to `ReportFrame`, whose load event scrolls the output into
 * view.
 */
import { Button, NativeSelect } from "@mantine/core";
import { useState } from "react";
import { asOperation, operationFailed } from "../../../common/request/answer-texts";
import { useService } from "../../../common/request/use-service";
import { onShowMsgDialog } from "../../../common/screen/dialogs";
import { requestContext } from "../../../common/signed-in/user";
import { today } from "../../../common/texts/days";
import { text } from "../../../common/texts/labels";
import { dateComparison, IsValidDate } from "../../../common/typed/validators";
import { openInnerPage } from "../../../frame/inner-page";
import { AsyncButton } from "../../../parts/busy-button";
import { DateField } from "../../../parts/form/date-field";
import { listedOptions, toOptions, withPlaceholder } from "../../../parts/form/options";
import { Fields, FormButtons } from "../../../parts/form/record-form";
import { ListPage, Panel } from "../../../parts/list-page";
import { QueryError } from "../../../parts/not-loaded";
import { EmptyState } from "../../../parts/note";
import { ReportFrame } from "./report-frame";
import classes from "./reports.module.css";
import { type ExportType, runReport } from "./run-report";

/**
 * The keys must be letters of `ExportType`, because `runOf` casts the chosen one without a check.
 */
const formats = listedOptions({ H: "HTML", X: "Excel", C: "CSV", P: "PDF" });
/**
 * "-1" means that nothing is chosen yet, and `validateData` and `useReportList` both test for it.
 * This is a function so that a reset takes the day of the reset, not the day on which the page was
 * opened.
 */
const blank = () => ({ category: "-1", report: "-1", name: "", format: "H", start: today(), end: today() });
type Form = ReturnType<typeof blank>;
const failure = operationFailed("getReportData");

/** On a phone the output lies below the screen, and the button would seem to have done nothing. */
const showOutput = () => document.getElementById("reportOutputIframe")?.scrollIntoView({ block: "nearest" });

/** The first fault, if there is one. */
function validateData({ category, report, start, end }: Form) {
  // The checks stop at the first fault, so a category without a report gives the second message
  // alone. Each date is tested for presence before validity, and both must be valid before they
  // are compared.
  if (category === "-1") return text("report_categoryMissing", "Please select Category.");
  if (report === "-1") return text("report_nameMissing", "Please select Report Name.");
  if (!start) return text("report_startMissing", "Please enter Start Date.");
  if (!IsValidDate(start)) return text("report_startInvalid", "Please enter valid Start Date.");
  if (!end) return text("report_endMissing", "Please enter End Date.");
  if (!IsValidDate(end)) return text("report_endInvalid", "Please enter valid End Date.");
  // Only a result of 1 counts as reversed. Equal dates are meant to pass, so that a report can
  // cover a single day.
  if (dateComparison(start, end) === 1)
    return text("report_reversedDates", "Start Date must be less than or equal to End Date.");
}

/**
 * Serves both lists: the parent "0" asks for the categories, and the id of a category asks for its
 * reports. While the category is still "-1" there is no parent to ask for, so the body is
 * undefined.
 */
function useReportList(parentReportId: string) {
  const { clientId, userId, projectId } = requestContext();
  const ids = { reportId: "-1", clientId: String(clientId), userId: String(userId), projectId };
  return useService(
    "restReportWsUrl",
    "getReportListData",
    parentReportId === "-1" ? undefined : { active: "Y", parentReportId, ...ids },
    asOperation("getReportListData"),
  );
}

/**
 * The value of the report list is already the `reportPage` of the report, so it goes out as
 * `reportXMLName` unchanged. The entries of `values` are the report's own parameters, which
 * `runReport` turns into key and value pairs.
 */
function runOf(form: Form) {
  const { projectId, clientId, userId } = requestContext();
  return {
    isOnePagePerSheet: "true",
    reportNumber: "10",
    exportType: form.format as ExportType,
    reportXMLName: form.report,
    name: form.name,
    values: {
      pProjectId: Number(projectId),
      pClientId: clientId,
      pUserId: userId,
      pFromDate: form.start,
      pToDate: form.end,
    },
  };
}

/**
 * A change of category puts the report back to "-1" in the same update, since the former report
 * belongs to another list. The name is found by position: the placeholder is entry 0, so a
 * `selectedIndex` of 3 means `reportList[2]`. The placeholder itself leads to index -1 and leaves
 * the name undefined.
 */
function ReportChoice({ form, change }: { form: Form; change(values: Partial<Form>): void }) {
  const [categories, reports] = [useReportList("0"), useReportList(form.category)];
  // A category is identified by its id, because that id becomes the parent of the next request. A
  // report is identified by its `reportPage`, because that is what a run needs.
  const categoryList = toOptions(categories.data?.reportList, ({ id, name }) => [id, name]);
  const reportList = toOptions(reports.data?.reportList, ({ reportPage, name }) => [reportPage, name]);
  const select = text("default_selectcombo", "Select");
  return (
    <Panel title={text("report_view", "View Report(s)")}>
      <Fields columns>
        <NativeSelect
          id="parentReportList"
          label={text("default_category", "Category")}
          data={withPlaceholder(select, categoryList)}
          value={form.category}
          onChange={({ target }) => change({ category: target.value, report: "-1" })}
        />
        <NativeSelect
          id="reportList"
          label={text("report_name", "Report Name")}
          data={withPlaceholder(select, reportList)}
          value={form.report}
          onChange={({ target }) =>
            change({ report: target.value, name: reportList[target.selectedIndex - 1]?.label })
          }
        />
        <NativeSelect
          id="exportFormat"
          label={text("report_format", "Export Format")}
          data={formats}
          value={form.format}
          onChange={({ target }) => change({ format: target.value })}
        />
      </Fields>
      <QueryError of={[categories, reports]} />
    </Panel>
  );
}

function Reports() {
  const [form, setForm] = useState(blank);

  // Undefined until a run gives an address. A refused run, a download and a reset all leave it
  // alone, so the last report stays in view.
  const [address, setAddress] = useState<string>();
  // Merges into the form of the current render. Fields that change together must therefore go in
  // one call, as category and report do; a second call in the same handler would undo the first.
  const change = (values: Partial<Form>) => setForm({ ...form, ...values });
  // The key names the form field and also forms the id, so "start" gives "startDate".
  const dateField = (key: "start" | "end", label: string) => (
    <DateField
      keepsFaults
      id={`${key}Date`}
      label={label}
      clearable
      value={form[key]}
      onChange={(day) => change({ [key]: day })}
    />
  );

  async function getReportFileName() {
    const fault = validateData(form);
    if (fault) return onShowMsgDialog(fault);

    // Nothing comes back after a refusal or a download, and the frame then keeps what it shows.
    const shown = await runReport(runOf(form), { failure });
    if (shown) setAddress(shown);
  }

  return (
    <ListPage title={text("menu_reports", "Reports")}>
      <div className={classes.form}>
        <ReportChoice form={form} change={change} />
        <Panel title={text("report_parameters", "Parameters")}>
          <Fields columns>
            {dateField("start", text("default_startdate", "Start Date"))}
            {dateField("end", text("default_enddate", "End Date"))}
          </Fields>
          <FormButtons>
            <Button variant="default" onClick={() => setForm(blank())}>
              {text("default_reset", "Reset")}
            </Button>
            <AsyncButton id="showReportBtn" onClick={getReportFileName}>
              {text("report_show", "Show Report")}
            </AsyncButton>
          </FormButtons>
        </Panel>
      </div>
      <Panel title={text("report_output", "Report Output")}>
        <ReportFrame
          title={text("report_output", "Report Output")}
          address={address}
          height={550}
          onLoad={showOutput}
        />
        {!address && (
          <EmptyState>
            {text("report_whereShown", "The report is shown here. Excel and CSV files are downloaded.")}
          </EmptyState>
        )}
      </Panel>
    </ListPage>
  );
}

openInnerPage(<Reports />, text("menu_reports", "Reports"));
