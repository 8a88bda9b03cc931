/*
 * Shows the statistics of one rule's result in a dialog and exports the data as a file on request.
 * The parent opens it by passing a rule and closes it by passing none. The statistics and the
 * export both build their requests from `requestFor`, so they ask about the same project, sources
 * and columns.
 */
import { Button } from "@mantine/core";
import { asOperation, operationFailed } from "../../common/request/answer-texts";
import { loadNow } from "../../common/request/load-now";
import { useService } from "../../common/request/use-service";
import { onShowMsgDialog } from "../../common/screen/dialogs";
import { contextAsNumbers } from "../../common/signed-in/user";
import { DialogFrame } from "../../parts/dialog-frame";
import { downloadFile } from "../../parts/download";
import { FormButtons } from "../../parts/form/record-form";
import { Note } from "../../parts/note";
import { root } from "./common";
import { StatisticsGrid, totalRecords } from "./statistics";

export interface ViewedRule {
  ruleId: number;
  dataSource: string;
  targetDataSource: string;
  resultOutputFields: string;
  hasUnsavedChanges?: boolean;
}

/**
 * Joins the two sources with a comma: "orders" and "stock" become "orders,stock".
 */
function requestFor({ dataSource, targetDataSource, resultOutputFields }: ViewedRule) {
  const { clientId, projectId } = contextAsNumbers();
  return {
    place: { clientId, projectId },
    columns: { resultOutputColumns: resultOutputFields, dataSource: `${dataSource},${targetDataSource}` },
  };
}

/**
 * The id goes as text in `ruleIds` here, whereas `exportRule` sends it as the number `id`.
 */
function statisticsRequest(rule: ViewedRule) {
  const { place, columns } = requestFor(rule);
  return { ...place, ...columns, ruleIds: String(rule.ruleId) };
}

async function exportRule(rule: ViewedRule) {
  const { place, columns } = requestFor(rule);
  const answer = await loadNow(
    root,
    "downloadRuleReport",
    { ...place, id: rule.ruleId, fileName: "RuleData.csv", ...columns },
    { texts: { failure: operationFailed("downloadFile"), refused: "File Not Found." } },
  );
  if (answer) downloadFile(answer.fileUrl);
}

/** Open while there is a rule. */
export function ResultDialog({ rule, onClose }: { rule: ViewedRule | undefined; onClose(): void }) {
  // Without a rule the body is undefined, which keeps `statisticsRequest` from reading fields of a
  // missing rule.
  const statistics = useService(
    root,
    "loadRuleDataExportDetails",
    rule && statisticsRequest(rule),
    asOperation("getViewResultData"),
  );
  // Closing first loses nothing: `rule` and `statistics` belong to the render in which the button
  // was clicked, so they keep their values after the parent clears its rule. A total of 0 leads to
  // the message instead of a download.
  const onExport = () => {
    onClose();
    if (rule && totalRecords(statistics.data) > 0) void exportRule(rule);
    else void onShowMsgDialog("No Data to Export.");
  };
  return (
    <DialogFrame
      id="exportSummary"
      title="Export Data Summary"
      size="lg"
      opened={Boolean(rule)}
      onClose={onClose}
    >
      {rule?.hasUnsavedChanges && (
        <Note>This is the result of the rule as it was last saved, without your changes.</Note>
      )}
      <StatisticsGrid
        query={statistics}
        headers={["Column Name", "Min Value", "Max Value", "Average Value", "Std. Deviation"]}
        empty="No Records Found"
      />
      <FormButtons>
        <Button variant="default" onClick={onClose}>
          Cancel
        </Button>
        <Button disabled={!statistics.data} onClick={onExport}>
          Export
        </Button>
      </FormButtons>
    </DialogFrame>
  );
}
