import type { ListTexts } from "./texts";

export type Kind = "category" | "location" | "action" | "department";

/** A row of any of the four lists. */
export interface Entry {
  id: number;
  /** The base name, which never changes. */
  name: string;
  /** What people are shown, in the session's language. */
  aliasName: string;
  active: "Y" | "N";
  categoryType?: "Negative" | "Positive";
  gradeIds?: string;
  isClosed?: "Y" | "N";
  seqId?: number | null;
}

/** An entry's text in one language. `id` is 0 where none is stored yet. */
export interface Label extends Pick<Entry, "categoryType" | "gradeIds" | "isClosed"> {
  id: number;
  languageId: number;
  languageName: string;
  name: string;
}

/** How the five pages with these lists differ. */
export interface Page {
  /** The page `administration`: one name for all languages, and analytics. The others edit a text per language. */
  isMain?: boolean;
  /** Which lists can be imported, with the name of each template. */
  templates?: Partial<Record<Kind, string>>;
  texts?: Partial<ListTexts>;
}

/** Element ids, and the word that stands for the list in analytics keys. */
export const kinds = {
  category: {
    event: "Category",
    grid: "example",
    dialog: "category",
    alert: "CategoryConfirm_Alert",
    question: "CategoryConfirm_msgEdit",
    rowName: "newtxtMessageForCategory",
    choice: "",
  },
  location: {
    event: "Location",
    grid: "example_loc",
    dialog: "location",
    alert: "LocationConfirm_Alert",
    question: "LocationConfirm_msgEdit",
    rowName: "newtxtMessageForLocation",
    choice: "_Location",
  },
  action: {
    event: "ReportAction",
    grid: "example_rep",
    dialog: "report-action",
    alert: "ReportActionConfirm_Alert",
    question: "ReportActionConfirm_msgEdit",
    rowName: "newtxtMessageForReportAction",
    choice: "_ReportAction",
  },
  department: {
    event: "Department",
    grid: "example_dep",
    dialog: "department-action",
    alert: "ReportActionConfirm_Alert",
    question: "DepartmentConfirm_msgEdit",
    rowName: "newtxtMessageForReportAction",
    choice: "_Department",
  },
} as const;
