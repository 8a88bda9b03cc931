import { type Static, Type } from "@sinclair/typebox";
import { endpoint, Id, list, maybe, nullable, Text } from "../endpoint";
import { context, each } from "../fields";
import { withWorkbook, workbook } from "../imports";
import type { MenuPage } from "../pages";
import { AnyText, managesPeople } from "./fields";

const upload = {
  ...workbook,
  dtsId: Id,
  userId: Id,
  clientId: Id,
  projectId: Id,
  emailList: Text(5000),
  languageId: Id,
  uploadType: Text(),
  /** These three are not read: the workbook names the projects. */
  regType: maybe(nullable(Text())),
  clientName: Text(),
  projectName: nullable(Text()),
};
const uploads = { pages: ["bulkUpload"] } as const;
const pastUpload = Type.Object({
  fileName: AnyText,
  isRunning: Type.Boolean(),
  totalProcessTime: AnyText,
  ...each(["totalRecInserted", "totalRecImported", "totalExceptions"], Id),
});

export const imports = {
  /** Answers when the rows are in. `faults` names the first rows that were left out, `moves` what is to be known of others. */
  importBulkUser: endpoint(
    managesPeople,
    upload,
    { faults: list(AnyText), moves: list(AnyText), daysToWait: maybe(Id) },
    withWorkbook,
  ),
  sftpBulkUpload: endpoint(uploads, upload, { daysToWait: Id }, withWorkbook),
  bulkUploadDetailsInfo: endpoint(uploads, {}, { bulkUploadDetails: list(pastUpload) }),
};

const importedRow = Type.Partial(
  Type.Object({
    ...each(
      ["processStatus", "empId", "clientId", "projectId", "firstName", "middleName", "lastName"],
      AnyText,
    ),
    ...each(
      ["gender", "gradeName", "className", "cellPhone", "email", "userType", "reportToEmail", "dob"],
      AnyText,
    ),
    ...each(["address1", "address2", "city", "state", "zip", "notificationEmailId", "schoolName"], AnyText),
    isRejected: Type.Boolean(),
  }),
);
export type ImportedRow = Static<typeof importedRow>;
/** The rows of the client's latest import of people; for managers, of their own latest one. */
export const importResult = (page: MenuPage) =>
  endpoint({ pages: [page] }, context, { importedData: list(importedRow) });
