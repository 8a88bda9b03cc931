/*
 * Lists the saved rules with a search, and offers for each one a status switch and either editing
 * or viewing. Editing and adding go through `hand-over`, while viewing stays on this page: the row
 * is put into state and `ResultDialog` opens on it. A status switch goes from the row to `save`,
 * with a question to confirm it.
 */
import { IconEye } from "@tabler/icons-react";
import { useState } from "react";
import { asOperation, operationFailed } from "../../common/request/answer-texts";
import { save } from "../../common/request/save";
import { useService } from "../../common/request/use-service";
import { confirmation } from "../../common/screen/dialogs";
import { contextAsTexts } from "../../common/signed-in/user";
import { openInnerPage } from "../../frame/inner-page";
import { rowActions } from "../../parts/grid";
import { IconButton } from "../../parts/icon-button";
import { ListPage, Panel } from "../../parts/list-page";
import { isActive, type RowOf, root, SearchableList, statusVerb } from "./common";
import { onAddById, onEditById } from "./hand-over";
import { ResultDialog } from "./result-dialog";

type Rule = RowOf<typeof root, "loadSavedRules", "savedRules">;

const labels = {
  grid: "Rule List",
  showInactive: "Show Inactive Rule",
  search: "Search rule",
};
/**
 * Decides between two row actions: a rule with this flag cannot be edited and gets the View button
 * instead.
 */
const isReadOnly = (rule: Rule) => rule.excludeRuleFlag === "P";

/**
 * Works in both directions despite its name. The present `active` value is sent, and the success
 * text follows from it: an active rule reports "Rule inactivated successfully."
 */
const inActivateRule = (rule: Rule) =>
  save(
    root,
    "statusUpdateRule",
    { ...contextAsTexts(), ruleId: String(rule.ruleId), active: rule.active },
    {
      ask: confirmation(`Do you want to ${statusVerb(rule)} the '${rule.ruleName}'`),
      texts: {
        failure: operationFailed("getActions"),
        100: isActive(rule) ? "Rule inactivated successfully." : "Rule activated successfully.",
        refused: "Rule not inactivated.",
      },
    },
  );

function RuleList() {
  // The second name is the state setter: called with a row it opens the dialog, with undefined it
  // closes it. The row goes to the dialog as it is, so it must have the fields that `ViewedRule`
  // requires.
  const [viewed, viewExcludeReportResult] = useState<Rule>();
  const list = useService(
    root,
    "loadSavedRules",
    { ...contextAsTexts(), excludeRuleFlag: "-1" },
    asOperation(),
  );
  return (
    <ListPage
      title="Rule List"
      breadcrumb={["Orvix", "Rule"]}
      add={{ label: "Add New Rule", onClick: onAddById }}
    >
      <Panel>
        <SearchableList
          query={list}
          rows={(answer) => answer.savedRules}
          rowKey={(rule) => rule.ruleId}
          labels={labels}
          mode="every"
          searched={[
            { header: "Rule", value: (rule) => rule.ruleName },
            { header: "Data Source", value: (rule) => rule.dataSource, minWidth: 180 },
            { header: "Rule Group", value: (rule) => rule.ruleGroupName, minWidth: 340 },
          ]}
          moreColumns={(header) => [
            { header: "Exclude Rule", value: (rule) => rule.excludeRuleFlag },
            rowActions<Rule>({
              header,
              name: (rule) => rule.ruleName,
              edit: onEditById,
              editLabel: "Edit Rule",
              // The opposite of the condition in `more`, so a rule is offered Edit or View but not
              // both.
              canEdit: (rule) => !isReadOnly(rule),
              moreCount: 0,
              more: (rule) =>
                isReadOnly(rule) && (
                  <IconButton
                    icon={IconEye}
                    label="View"
                    subject={rule.ruleName}
                    onClick={() => viewExcludeReportResult(rule)}
                  />
                ),
              toggle: { isActive, onClick: inActivateRule },
            }),
          ]}
        />
      </Panel>
      <ResultDialog rule={viewed} onClose={() => viewExcludeReportResult(undefined)} />
    </ListPage>
  );
}

openInnerPage(<RuleList />, "Orvix - Rule");
