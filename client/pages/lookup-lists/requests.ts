import { callRestWebService } from "../../common/request";
import { asOperation, operationFailed } from "../../common/request/answer-texts";
import { loadNow } from "../../common/request/load-now";
import { tellOutcome } from "../../common/request/outcome";
import { save } from "../../common/request/save";
import { contextWithLanguage } from "../../common/signed-in/user";
import { text } from "../../common/texts/labels";
import { type Entry, type Kind, kinds, type Label, type Page } from "./kinds";
import { notifyIn, trackIn } from "./messages";
import { textsOf } from "./texts";

const root = "restVoxtrelWsUrl";

export interface Details {
  labels: Label[];
  /** How many reports have the entry. */
  pastReports?: number;
  /** How many of them open to stakeholders' team leads when a category becomes positive. */
  openedAsPraise?: number;
}

/** An entry's stored labels and what a change means for its reports, or nothing when they did not come. */
export async function loadDetails(kind: Kind, id: number): Promise<Details | undefined> {
  const { clientId } = contextWithLanguage();
  const named = (operation: string) => ({ notify: notifyIn(kind), ...asOperation(operation) });
  switch (kind) {
    case "category": {
      const body = { clientId, categoryId: String(id) };
      const answer = await loadNow(root, "loadCategoryClientLabelById", body, named("loadClientLabelById"));
      if (!answer) return undefined;
      const { categoryList: labels, pastReports, openedAsPraise } = answer;
      return { labels, pastReports, openedAsPraise };
    }
    case "location": {
      const body = { clientId, locationId: String(id) };
      const answer = await loadNow(
        root,
        "loadIncidentLocationClientLabelById",
        body,
        named("loadClientLabelById"),
      );
      return answer && { labels: answer.incidentLocations, pastReports: answer.pastReports };
    }
    case "action": {
      const body = { clientId, actionId: String(id) };
      const answer = await loadNow(
        root,
        "loadReportActionClientLabelById",
        body,
        named("loadActionClientLabelById"),
      );
      const labels = answer?.teacherResponseActions.map((row) => ({ ...row, id: row.labelId }));
      return labels && { labels, pastReports: answer?.pastReports };
    }
    case "department": {
      const body = { clientId, departmentId: String(id) };
      // Its dialog is open already, and takes what is typed.
      const load = callRestWebService(root, "loadDepartmentClientLabelById", body);
      const answer = await tellOutcome(load, named("loadDepartmentById"));
      return answer && { labels: answer.departments };
    }
  }
}

type Fields = Pick<Entry, "gradeIds" | "categoryType" | "isClosed"> & { clientLabel: string };

export interface Draft extends Fields {
  id: number;
  text: string;
  /** The same fields as the form got them. */
  loaded: Fields | undefined;
  /** The reports that will show another name than before. */
  renamedReports: number;
  /** The reports that stakeholders' team leads can read from now on. */
  openedReports: number;
  /** The languages in which a renamed entry keeps its earlier name. */
  keptLanguages?: string[];
}

/** A name is stored once for all reports, so an old one says something else after a rename. */
const renameHint = (count: number) =>
  text(
    "lookup_renames",
    "Past reports that will show the new name: {count}. To keep the old name on them, add a new entry instead.",
    { count },
  );

const openedHint = (count: number) =>
  text(
    "lookup_opens",
    "Stakeholders' team leads read positive reports only. Past reports that they can then read, too: {count}.",
    { count },
  );

const keptHint = (languages: string[]) =>
  text("lookup_keptLanguages", "The name stays as it is in these languages: {languages}.", {
    languages: languages.join(", "),
  });

/** Asks, and stores a new entry (id 0) or a changed one. Gives the answer of a success. */
export function saveEntry(
  kind: Kind,
  page: Page,
  { id, text: name, renamedReports, openedReports, keptLanguages = [], ...fields }: Draft,
) {
  const { userId, projectId, clientId } = contextWithLanguage();
  const common = { ...fields, userId, projectId, clientId };
  const texts = textsOf(kind, page);
  const hints = [
    ...(keptLanguages.length > 0 ? [keptHint(keptLanguages)] : []),
    ...(renamedReports > 0 ? [renameHint(renamedReports)] : []),
    ...(openedReports > 0 ? [openedHint(openedReports)] : []),
  ];
  const send: typeof save = (root, name, body) =>
    save(root, name, body, {
      ask: {
        ...texts.question,
        message: id ? texts.askEdit : texts.askAdd,
        hint: hints.join("\n"),
      },
      texts: {
        100: id ? texts.updated : texts.saved,
        204: id ? texts.notUpdated : texts.notSaved,
        297: texts.exists,
        300: texts.database,
        failure: operationFailed(name),
      },
      notify: notifyIn(kind),
      onSettled: trackIn(page, kind, "Add"),
    });
  switch (kind) {
    case "category":
      return send(root, "saveOrUpdateCategory", {
        categoryId: String(id),
        categoryText: name,
        ...common,
      });
    case "location":
      return send(root, "saveOrUpdateIncidentLocation", {
        locationId: String(id),
        locationText: name,
        ...common,
      });
    case "action":
      return send(root, "saveOrUpdateReportAction", {
        actionId: String(id),
        actionText: name,
        ...common,
      });
    case "department":
      return send(root, "saveOrUpdateDepartment", {
        departmentId: String(id),
        departmentText: name,
        ...common,
      });
  }
}

/** Asks, and gives an entry the other state. */
export function switchEntry(kind: Kind, page: Page, { id, active: present }: Entry) {
  const active = present === "Y" ? "N" : "Y";
  const { clientId } = contextWithLanguage();
  const texts = textsOf(kind, page);
  const [message, done] =
    active === "Y" ? [texts.askActivate, texts.activated] : [texts.askDeactivate, texts.deactivated];
  const send: typeof save = (root, name, body) =>
    save(root, name, body, {
      ask: { ...texts.question, id: kinds[kind].question, message },
      texts: { 100: done, failure: operationFailed(name) },
      notify: notifyIn(kind),
    });
  switch (kind) {
    case "category":
      return send(root, "activateDeactivateCategoryByID", { active, categoryId: String(id), clientId });
    case "location":
      return send(root, "activateDeactivateLocationByID", { active, locationId: String(id), clientId });
    case "action":
      return send(root, "activateDeactivateReportActionByID", { active, actionId: String(id), clientId });
    case "department":
      return send(root, "activateDeactivateDepartmentByID", { active, departmentId: String(id), clientId });
  }
}
