/** Where the workbooks of the page `clientfiledownload` are served, below the server's address. */
export const clientFilesPath = "resources/client-files/";

/** Of a person's record: no form shows them, and an empty one leaves what is stored. */
export const unshownFields = [
  "dob",
  "age",
  "address2",
  "city",
  "state",
  "zip",
  "homePhone",
  "workPhone",
  "language",
  "alternateLanguageName",
  "employeeCode",
] as const;

export const unknownCompany =
  "Company Name {company} is not present in Database, Please go to manage client project menu and Create Project.";
