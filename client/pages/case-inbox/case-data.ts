type Id = number | string;

/** One case as its detail shows it: what a manager prints or saves. Rows and entries go in as the service gave them. */
export interface CaseData {
  tab: "New" | "Pending" | "Closed" | "Junk";
  /** The heading of the detail without the number, such as "Incident Report". It names the file too. */
  heading: string;
  /** The user name of whoever exports: only that person's entries are signed "YOU". */
  exporter: string;
  concern: CaseConcern;
  conversation: CaseEntry[];
  /** Left out of the document of a new case without any. */
  responses: CaseResponse[];
}

/** A row of the worklist. Without a category type or a project, their lines are left out. */
export interface CaseConcern {
  voxtrelId: Id;
  studentFullName: string;
  categoryType?: "Positive" | "Negative";
  categoryName: string;
  actualCreatedDate: string;
  incidentLocationName: string;
  projectName?: string;
  /** The day, or "". */
  escalatedOn?: string;
  studentComment: string;
  /** Address of the attachment. */
  incidentImageName?: string | null;
}

export interface CaseEntry {
  /** 0 is the report itself. */
  id: Id;
  /** "I" or, on the older pages, "S" is the reporter; "R", "H" and "T" are managers. */
  responseBy: string;
  replyComment?: string | null;
  replyImage?: string | null;
  userName?: string | null;
  replyOn: string;
  replyTime: string;
}

export interface CaseResponse {
  /** 1 marks the response that closed the case. */
  id: Id;
  replyOn: string;
  replyType: string;
  replyComment: string;
  teacherFullName: string;
  /** Empty while never edited. */
  replyUpdateOn?: string | null;
  replyUpdateBy?: string | null;
}
