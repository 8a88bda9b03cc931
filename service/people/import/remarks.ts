/*
 * Holds the English wording of what an import says about single rows, and turns a key into a
 * remark. Planning uses it for rows that it rejects; storing uses it for rejections as well as for
 * notes on rows that were updated or left unchanged. The remark itself does not tell these apart:
 * the status of the row's result does.
 */
import type { Remark } from "../../files/import-remarks";

/** By the label keys of their translations. The words at the start are headings of the workbook. */
export const rowRemarks = {
  people_rowEmail: "Email is no valid address.",
  people_rowUserType: "User Type is neither Employee, Team Lead nor Manager.",
  people_rowDepartment: "Department is unknown. Please add it to your departments first.",
  people_rowDepartmentInactive: "Department is inactive.",
  people_rowNoCompany: "Company Name is empty. Please fill it in, for example with {company}.",
  people_rowRepeated:
    "Email stands in an earlier row too. Several rows for one person may differ only in Company Name. Another person needs another address.",
  people_rowRepeatedCode: "Emp ID stands in an earlier row too.",
  people_rowSamePerson: "An earlier row names the same person.",
  people_rowOutOfReach: "Email belongs to somebody whose record you cannot change.",
  people_rowAdministrator:
    "An administrator keeps the user type Manager until somebody ends that in the user list.",
  people_rowOwn: "Your own record stays as it is.",
  people_rowMoved: "Moved to another company.",
  people_rowMovedResponder:
    "Moved to another company. To keep both, put both rows into one file, alike except for Company Name. The reports of the earlier one stay open as long as team leads or managers there report to this person.",
  people_rowAlsoReads:
    "Also reads the reports of {companies}, as before. To end that, import this person's rows alone, first with the user type Employee, then as they are. Team leads and managers there who report to this person need another superior.",
  people_rowNoLongerReads:
    "No longer reads the reports of {companies}, unless team leads or managers there report to this person.",
  people_rowRenamed: "The name was changed to the one in the file.",
  people_rowRetyped: "The user type was changed to the one in the file.",
  people_rowLeftOut: "Left out, as not valid here: {columns}.",
  people_rowOtherEmail: "Email is not the address on record, which stays.",
  people_rowInactive: "Still inactive: you can change that in the user list.",
};

/**
 * Placeholders stay in the message, with their values beside it: for a company "North",
 * people_rowNoCompany still reads "{company}" and messageValues holds { company: "North" }. A
 * misspelt message key fails to compile, but the values are not checked against the text, so their
 * names must match its placeholders by hand.
 */
export const remark = (
  messageKey: keyof typeof rowRemarks,
  messageValues?: Remark["messageValues"],
): Remark => ({ messageKey, message: rowRemarks[messageKey], messageValues });
