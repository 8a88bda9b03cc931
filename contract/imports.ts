import { FileContent, Text } from "./endpoint";

/** What every import request begins with: the workbook in base64, and its name. */
export const workbook = { importFileData: FileContent, fileName: Text(500) };

/** The screens promise 100 MB, which base64 makes a third longer. */
export const withWorkbook = { bodyLimit: 135 * 1024 * 1024 };
