/*
 * Answers the requests about rules and rule groups: listing, saving and switching them, and
 * showing or exporting the people whom rules select. Handlers that touch stored data first settle
 * the project or row that the caller may use, through claimedProject, reachedRow or ownToSave, and
 * only then read or write it. A rule being edited is handled as rows that each carry the rule's
 * sources, so that changes by two people can be merged; definitionOf turns them back into the
 * stored form. Selections are built elsewhere and passed on to statisticsOf or csvOf.
 */
import { and, asc, eq, sql } from "drizzle-orm";
import type { RequestOf } from "../../contract/endpoint";
import type { rules } from "../../contract/rules";
import { type Db, single } from "../core/database";
import { assertRoom } from "../core/list-limit";
import { changedMeanwhile } from "../core/merge";
import { activeFilter, checkName, unlessDuplicate } from "../core/records";
import { notFound, Refusal } from "../core/refusal";
import { flag, oneLine } from "../core/text";
import { storeGeneratedFile } from "../files/generated";
import type { Handlers } from "../requests/endpoints";
import { changedBy, changeStored, enteredBy, saveForm } from "../requests/forms";
import { claimedProject, switchOwn } from "../requests/scope";
import { project } from "../tables/clients";
import { notificationEvent } from "../tables/notices";
import { rule, ruleGroup } from "../tables/rules";
import { isNumber, type Rule } from "./conditions";
import { maxRows, parseDefinition } from "./criteria";
import { csvOf, statisticsOf } from "./results";
import { ownToSave, reachedRow } from "./scope";
import { eventSelection, parseRuleIds, rulesOf, selectionOf } from "./selection";
import { sources, targets } from "./sources";

/**
 * Partial, because the handlers are split over two objects and each implements just some of the
 * endpoints.
 */
export type AnalyticsHandlers = Partial<Handlers<typeof rules>["restMatrelWsUrl"]>;

/**
 * The part that the list and the details of a rule have in common. A rule without a target source
 * is sent as "-1".
 */
const headOf = (row: Rule) => ({
  ruleId: row.id,
  clientId: row.clientId,
  ruleName: row.name,
  dataSource: row.source,
  targetDataSource: row.target ?? "-1",
  excludeRuleFlag: row.excludeFlag,
});

type Sent = RequestOf<typeof rules.restMatrelWsUrl.saveRuleType>;

/** A row means nothing without the sources whose fields it names. */
const rowsOf = ({ source, target, criteria }: Pick<Rule, "source" | "target" | "criteria">) =>
  criteria.map((row) => ({ source, target, ...row }));

type Rows = ReturnType<typeof rowsOf>;

/**
 * Undoes rowsOf: the sources are taken once and removed from each row. This is right only for rows
 * that agree on their sources, so merged rows must pass fitTogether first.
 */
const definitionOf = (rows: Rows) => ({
  source: single(rows).source,
  target: single(rows).target,
  criteria: rows.map(({ source, target, ...row }) => row),
});

/** Not where one of two people has chosen another source and the other added a row, or where each has deleted the other's. */
const fitTogether = (rows: Rows) =>
  rows.length > 0 &&
  rows.length <= maxRows &&
  rows.every(({ source, target }) => source === rows[0]?.source && target === rows[0]?.target);

/**
 * Turns a sent rule into the values that are stored, except that the definition stays in rows. New
 * and changed rules both go through it, so they are cleaned and checked alike.
 */
const ruleForm = {
  valuesOf: ({ ruleEngine: sent }: Pick<Sent, "ruleEngine">) => ({
    name: oneLine(sent.ruleName),
    groupId: sent.ruleGroupId,
    weight: Number(sent.score),
    excludeFlag: sent.excludeRuleFlag as Rule["excludeFlag"],
    rows: rowsOf(parseDefinition(sent)),
  }),
  check: ({ name }: { name?: string }) => checkName(name),
};

/**
 * Gives only what is to be written. If the rows are unchanged, the definition is left out
 * altogether; if they changed and still fit together, they replace it.
 */
function changedRule(stored: Rule, body: Sent) {
  const { rows, ...changed } = changedBy({ ...stored, rows: rowsOf(stored) }, body, ruleForm);
  if (!rows) return changed;
  if (fitTogether(rows)) return { ...changed, ...definitionOf(rows) };
  // Merged rows that do not form one rule are refused, unless the caller has agreed to overwrite.
  // Then the rows as sent win whole, without those of the other person.
  if (!body.overwrites) throw changedMeanwhile();
  return { ...changed, ...definitionOf(ruleForm.valuesOf(body).rows) };
}

export const ruleHandlers = {
  loadSavedRules: async (call) => {
    const project = await claimedProject(call.db, call.caller, call.body);
    const rows = await call.db
      .select({ row: rule, ruleGroupName: ruleGroup.name })
      .from(rule)
      .innerJoin(ruleGroup, eq(ruleGroup.id, rule.groupId))
      .where(eq(rule.projectId, project.id))
      .orderBy(asc(rule.id));
    // The list holds "-1" beside the rule's own flag, so a request for "-1" lets every rule
    // through, and one for "Y" only the rules flagged "Y".
    const savedRules = rows
      .filter(({ row }) => ["-1", row.excludeFlag].includes(call.body.excludeRuleFlag))
      .map(({ row, ruleGroupName }) => ({
        ...headOf(row),
        active: flag(row.active),
        ruleGroupId: row.groupId,
        ruleGroupName,
        score: row.weight,
        resultOutputFields: "-1",
      }));
    return { savedRules };
  },
  statusUpdateRule: async (call) => {
    // The argument is awaited before the call, so the rule's project is checked before anything is
    // switched.
    await switchOwn(call.db, rule, await reachedRow(call, rule, call.body.ruleId), call.body.active);
    return { ruleStatusUpdate: true };
  },

  loadDataSource: async () => ({ dataSourceList: [...sources.keys()] }),
  loadTargetSources: async () => ({ targetSources: [...targets.keys()] }),
  loadFields: async ({ body: { dataSource } }) => {
    // A name may be that of a source or of a target; if it is both, the source wins.
    const fields = (sources.get(dataSource) ?? targets.get(dataSource))?.fields;
    // "-1" means that no source is chosen and gives an empty list, while an unknown name is an
    // error.
    if (!fields && dataSource !== "-1") throw notFound();
    const entries = fields?.map(({ id, name, type, words }) => ({
      fieldId: id,
      fieldColumnDisplay: name,
      type,
      words: words && Object.values(words),
    }));
    return { loadFieldDetails: entries ?? [] };
  },
  loadRuleDetails: async (call) => {
    const project = await claimedProject(call.db, call.caller, call.body);
    // The answer has one entry for each criteria row, and each repeats the head of the rule.
    const found = single(await rulesOf(call.db, project.id, [call.body.ruleId]));
    return {
      loadRuleDetails: found.criteria.map((row) => ({
        ...headOf(found),
        fieldId: row.fieldId,
        criteriaOperator: row.operator,
        criteriaValue: row.value,
        andOrOperator: row.connector,
        targetFieldNames: String(row.targetFieldId ?? ""),
      })),
    };
  },
  saveRuleType: async (call) => {
    const { db, body } = call;
    const { ruleId, ruleGroupId, score } = body.ruleEngine;
    const project = await claimedProject(db, call.caller, body);
    const group = await reachedRow(call, ruleGroup, ruleGroupId);
    // reachedRow only proves that the caller reaches the group's project, which may be another
    // than the one claimed here. Without this line a rule could end up in a group of a different
    // project.
    if (group.projectId !== project.id) throw notFound();
    // Must come before ruleForm, whose Number() would turn a word into NaN.
    if (!isNumber(score)) throw new Refusal(400, "Weight must be a number.");
    const own = await ownToSave(call, rule, ruleId);
    if (ruleId !== 0) {
      // The changes are worked out from the stored rule that changeStored hands over, so that
      // edits made since the form was opened can be noticed.
      await changeStored(db, rule, own, (stored) => changedRule(stored, body));
      return { ruleId };
    }
    // Only a new rule takes up room. Changing one has returned by now, so it still works when the
    // list is full.
    await assertRoom(db, rule.clientId, own.clientId);
    const { rows, ...values } = enteredBy(body, ruleForm);
    const row = { ...values, ...definitionOf(rows), clientId: own.clientId, projectId: project.id };
    return { ruleId: single(await db.insert(rule).values(row).returning()).id };
  },

  loadRuleDataExportDetails: async (call) => {
    const { db, body } = call;
    const project = await claimedProject(db, call.caller, body);
    const ruleIds = parseRuleIds(body.ruleIds);
    // Without an event, the sent ids are treated as an event of their own, so a saved event and a
    // mere choice of rules take the same path.
    const event = body.eventId ? await reachedRow(call, notificationEvent, body.eventId) : { ruleIds };
    // The editor names a source and wants to see whom a rule matches, even an inactive or excluding one.
    const selection =
      body.dataSource === "-1"
        ? await eventSelection(db, project, event)
        : await selectionOf(db, project, await rulesOf(db, project.id, ruleIds));
    return { ruleDataExportDetails: await statisticsOf(db, selection) };
  },
  downloadRuleReport: async (call) => {
    const { db, body, service, caller } = call;
    const project = await claimedProject(db, call.caller, body);
    const csv = await csvOf(db, await selectionOf(db, project, await rulesOf(db, project.id, [body.id])));
    // Ending and fallback are settled together: "Ohio.CSV" becomes "Ohio.csv", while "" and ".csv"
    // both become "RuleData.csv".
    const name = `${body.fileName.replace(/\.csv$/i, "") || "RuleData"}.csv`;
    return { fileUrl: await storeGeneratedFile(service, caller, name, csv) };
  },
} satisfies AnalyticsHandlers;

/** For each project that has no rule group: no rule can be saved without one. */
export const addFirstRuleGroups = (db: Db) =>
  db.execute(sql`
    insert into ${ruleGroup} (client_id, project_id, name) select ${project.clientId}, ${project.id}, 'General' from ${project}
    where not exists (select from ${ruleGroup} where ${ruleGroup.projectId} = ${project.id})`);

/**
 * Groups follow the same order as rules: first the project or the row is checked against the
 * caller, then it is read or written.
 */
export const groupHandlers = {
  loadRuleGroup: async (call) => {
    const project = await claimedProject(call.db, call.caller, call.body);
    const onlyActive = activeFilter(ruleGroup, call.body.activeStatus);
    const rows = await call.db
      .select()
      .from(ruleGroup)
      .where(and(eq(ruleGroup.projectId, project.id), onlyActive))
      .orderBy(asc(ruleGroup.id));
    return {
      ruleGroups: rows.map((row) => ({
        ruleGroupId: row.id,
        ruleGroupName: row.name,
        active: flag(row.active),
      })),
    };
  },
  saveRuleGroup: async (call) => {
    const { ruleGroup: sent } = call.body;
    const { id: projectId } = await claimedProject(call.db, call.caller, sent);
    const own = await ownToSave(call, ruleGroup, sent.ruleGroupId);
    // Not awaited here, so that a failed save is handled by unlessDuplicate instead of leaving the
    // handler at once.
    const saved = saveForm(
      call.db,
      ruleGroup,
      own,
      call.body,
      {
        valuesOf: ({ ruleGroup: { ruleGroupName, active } }) => ({
          name: oneLine(ruleGroupName),
          active: active === "Y",
        }),
        check: ({ name }) => checkName(name),
      },
      { projectId },
    );
    await unlessDuplicate(saved, { message: "Rule Name already exists " });
    return {};
  },
  activateInactivateRuleGroup: async (call) => {
    const own = await reachedRow(call, ruleGroup, call.body.ruleGroupId);
    return switchOwn(call.db, ruleGroup, own, call.body.status);
  },
} satisfies AnalyticsHandlers;
