/*
 * Opens the rule editor on the handed-over rule, or on a blank one when there is none. The
 * hand-over supplies the id, group and score, and the loaded details supply the rest. An error in
 * one of the requests, or an answer still to come, keeps the editor from being mounted.
 */
import { useState } from "react";
import { operationFailed } from "../../common/request/answer-texts";
import { useService } from "../../common/request/use-service";
import { contextAsTexts } from "../../common/signed-in/user";
import { openInnerPage } from "../../frame/inner-page";
import { choicesFor, none, option } from "../../parts/form/options";
import { ListPage, Panel } from "../../parts/list-page";
import { QueryError } from "../../parts/not-loaded";
import { root } from "./common";
import { handedOver } from "./hand-over";
import { RuleEditor } from "./rule-editor";
import { valuesOf } from "./rule-record";

/** The editor starts once the rule and the lists that it chooses from are all there. */
function LoadedEditor() {
  // `useState` calls `handedOver` once, for the first render. Saving can hand over a new record,
  // and reading it again here could change the request under the open editor.
  const [opened] = useState(handedOver);
  const [context, texts] = [contextAsTexts(), { failure: operationFailed() }];
  const groups = useService(root, "loadRuleGroup", { ...context, activeStatus: "-1" }, { texts });
  const sources = useService(root, "loadDataSource", context, { texts });
  const targets = useService(root, "loadTargetSources", context, { texts });
  // A rule that is not found, such as one of the project that was open before, leaves the form blank.
  const details = useService(
    root,
    "loadRuleDetails",
    opened && { ...context, ruleId: String(opened.ruleId) },
    { texts, empty: [404] },
  );
  // Stands after the hooks, since React needs the same hooks on each render. The first failure in
  // this order is the one shown.
  const failed = [groups, sources, targets, details].find(({ error }) => error);
  if (failed) return <QueryError of={failed} />;
  // Details are awaited only for an opened rule; a new one requests none and would otherwise wait
  // for ever.
  if (!groups.data || !sources.data || !targets.data || (opened && !details.data))
    return <div aria-busy="true" style={{ padding: 32 }} />;

  const choices = {
    groups: choicesFor(groups.data.ruleGroups, [opened?.ruleGroupId ?? none], (group) => [
      group.ruleGroupId,
      group.ruleGroupName,
    ]),
    sources: sources.data.dataSourceList.map((name) => option(name)),
    targets: targets.data.targetSources.map((name) => option(name)),
  };
  // The group is taken only if the list offers it. Without an opened rule the text compared is
  // "undefined", which matches no group id, and the group becomes "-1".
  const group = choices.groups.find(({ value }) => value === String(opened?.ruleGroupId));
  const listed = { ruleGroupId: group?.value ?? "-1", score: opened?.score ?? "" };
  return <RuleEditor initial={valuesOf(details.data?.loadRuleDetails, listed)} choices={choices} />;
}

openInnerPage(
  <ListPage title="Rule Details" breadcrumb={["Orvix", "Rule Details"]}>
    <Panel>
      <LoadedEditor />
    </Panel>
  </ListPage>,
  "Orvix - Rule Details",
);
