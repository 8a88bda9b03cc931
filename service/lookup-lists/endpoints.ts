/*
 * Answers the requests that maintain categories, locations, actions and departments. A handler
 * settles whose list is meant, from the caller and the client in the body, then reads through the
 * queries and reshapes the rows, or hands a change to the helpers that the four kinds share. What
 * differs between kinds is passed to those helpers as an `own` function, which picks the extra
 * columns to store.
 */
import type { lookupLists } from "../../contract/lookup-lists";
import { openedAsPraise } from "../concerns/shared";
import { notFound, Refusal } from "../core/refusal";
import { flag } from "../core/text";
import { templateFile } from "../files/templates";
import type { Call, Handlers } from "../requests/endpoints";
import { clientScope, ownRow } from "../requests/scope";
import { reportAction } from "../tables/lookup-lists";
import { assertUserTypes, idsIn, saveEntry, saveSequence, switchEntry } from "./entries";
import { bulkUpload } from "./import";
import { readableName } from "./names";
import * as queries from "./queries";
import { singleNameHandlers } from "./single-name-lists";

type PlainKind = "location" | "department";

/**
 * `languageId` may be missing: the list then comes in the caller's own language.
 */
type Listing = Call<{ clientId: number; languageId?: number }>;

/** Whose list is asked for, and in which language. */
const listingOf = ({ caller, body }: Listing) =>
  [clientScope(caller, body.clientId), body.languageId ?? caller.languageId] as const;

/**
 * `listingOf` gives the client and then the language, the order in which the query takes its last
 * two arguments.
 */
async function plainEntries(call: Listing, kind: PlainKind) {
  const rows = await queries.plainEntries(call.db, kind, ...listingOf(call));
  return rows.map((row) => ({ ...row, active: flag(row.active) }));
}

/**
 * `ownRow` is called for its refusal alone. It must come before the labels are read, because that
 * query gets only a kind and an id and cannot tell whose entry it is.
 */
async function plainLabels({ db, caller, body }: Call<{ clientId: number }>, kind: PlainKind, id: number) {
  await ownRow(db, queries.tables[kind], id, clientScope(caller, body.clientId));
  return queries.labelsOf(db, kind, id);
}

export const lookupListHandlers: Handlers<typeof lookupLists> = {
  restVoxtrelWsUrl: {
    loadAdminCategoryList: async (call) => {
      const rows = await queries.categories(call.db, ...listingOf(call));
      return {
        categoryList: rows.map((row) => ({ ...row, categoryType: row.type, active: flag(row.active) })),
      };
    },
    loadCategoryClientLabelById: async ({ db, caller, body }) => {
      // The list query narrowed to one id serves as the ownership check too: a category outside
      // the caller's scope gives no row, and so "not found".
      const [found] = await queries.categories(
        db,
        clientScope(caller, body.clientId),
        caller.languageId,
        body.categoryId,
      );
      if (!found) throw notFound();
      const labels = await queries.labelsOf(db, "category", found.id);
      return {
        categoryList: labels.map((row) => ({ ...row, categoryType: found.type, gradeIds: found.gradeIds })),
        pastReports: await queries.pastReports(db, "category", found.id),
        // A stakeholder's save leaves the type as it is.
        openedAsPraise:
          found.type === "Positive" || caller.isStakeholder ? 0 : await openedAsPraise(db, found),
      };
    },
    saveOrUpdateCategory: async (call) => {
      const { categoryId: id, categoryText: text, categoryType: type, gradeIds } = call.body;
      // A new category must name its user types, so a missing value is checked as an empty text.
      // For an existing one a missing value means "leave as it is" and is not checked.
      if (!id || gradeIds !== undefined) await assertUserTypes(call.db, gradeIds ?? "");
      if (!id && !type) throw new Refusal(400, "Please select a category type.");
      // A stakeholder's page knows praise alone: it must not turn a complaint's category into praise.
      const hasType = !id || !call.caller.isStakeholder;
      return saveEntry(call, "category", {
        id,
        text,
        // Only columns that were sent get a key here. An edit with `gradeIds` "2" and no type sets
        // the user types and leaves the stored type alone.
        own: ({ gradeIds, categoryType }) => ({
          ...(gradeIds !== undefined && { userTypeIds: idsIn(gradeIds) }),
          ...(hasType && categoryType && { type: categoryType }),
        }),
      });
    },
    activateDeactivateCategoryByID: (call) => switchEntry(call, "category", call.body.categoryId),
    categoryBulkUpload: bulkUpload("category"),

    loadAdminIncidentLocationList: async (call) => ({
      incidentLocations: await plainEntries(call, "location"),
    }),
    // The properties are evaluated in order, so a foreign id is refused by `plainLabels` before
    // its reports are counted. Keep the labels first.
    loadIncidentLocationClientLabelById: async (call) => ({
      incidentLocations: await plainLabels(call, "location", call.body.locationId),
      pastReports: await queries.pastReports(call.db, "location", call.body.locationId),
    }),
    saveOrUpdateIncidentLocation: (call) =>
      saveEntry(call, "location", { id: call.body.locationId, text: call.body.locationText }),
    activateDeactivateLocationByID: (call) => switchEntry(call, "location", call.body.locationId),
    locationBulkUpload: bulkUpload("location"),

    loadAdminReportsActionsList: async (call) => {
      const rows = await queries.actions(call.db, ...listingOf(call));
      // The page knows an action by `labelId`, which here holds the id of the action itself and
      // not that of a label.
      return {
        teacherResponseActions: rows.map((row) => ({
          labelId: row.id,
          name: readableName(row),
          aliaseName: row.aliaseName,
          isClosed: flag(row.closes),
          seqId: row.sequence,
          active: flag(row.active),
        })),
      };
    },
    loadReportActionClientLabelById: async ({ db, caller, body }) => {
      const { id, closes } = await ownRow(
        db,
        reportAction,
        body.actionId,
        clientScope(caller, body.clientId),
      );
      const labels = await queries.labelsOf(db, "action", id);
      // Whether an action closes a report belongs to the action, so each of its labels carries the
      // same `isClosed`; `labelId` is the label's own id here, unlike in the list above.
      return {
        teacherResponseActions: labels.map((row) => ({ ...row, labelId: row.id, isClosed: flag(closes) })),
        pastReports: await queries.pastReports(db, "action", id),
      };
    },
    saveOrUpdateReportAction: (call) => {
      const { actionId: id, actionText: text } = call.body;
      return saveEntry(call, "action", {
        id,
        text,
        // "N" is a text that is not empty, so it passes the test and stores false. Only a missing
        // or empty value leaves the column unchanged.
        own: ({ isClosed }) => (isClosed ? { closes: isClosed === "Y" } : {}),
      });
    },
    activateDeactivateReportActionByID: (call) => switchEntry(call, "action", call.body.actionId),
    saveOrUpdateReportActionSequence: saveSequence,
    reportActionBulkUpload: bulkUpload("action"),

    loadDepartmentList: async (call) => ({ departments: await plainEntries(call, "department") }),
    // Unlike the other kinds, departments come without a number of past reports.
    loadDepartmentClientLabelById: async (call) => ({
      departments: await plainLabels(call, "department", call.body.departmentId),
    }),
    saveOrUpdateDepartment: (call) =>
      saveEntry(call, "department", { id: call.body.departmentId, text: call.body.departmentText }),
    activateDeactivateDepartmentByID: (call) => switchEntry(call, "department", call.body.departmentId),
    departmentBulkUpload: bulkUpload("department"),
  },
  restDtsUtilityWsUrl: {
    categoryBulkUpload: bulkUpload("category"),
    locationBulkUpload: bulkUpload("location"),
    downloadTemplate: ({ service, caller, body }) => templateFile(service, caller, body.dtsTemplateName),
  },
  restConfigurationWsUrl: singleNameHandlers,
};
