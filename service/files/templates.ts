import { notFound } from "../core/refusal";
import { type FileStore, storeGeneratedFile } from "./generated";
import { type SheetColumn, writeTemplate } from "./spreadsheets";

/** By file name, such as "Category.xlsx": the columns that its import reads. */
export type Templates = Record<string, readonly SheetColumn[]>;

/** An empty workbook to fill in, both as content and at an address: screens use one or the other. */
export async function templateFile(
  service: FileStore & { templates: Templates },
  caller: { userId: number },
  fileName: string,
) {
  const columns = Object.hasOwn(service.templates, fileName) && service.templates[fileName];
  if (!columns) throw notFound();
  const content = await writeTemplate(columns);
  return {
    fileName,
    fileType: "xlsx",
    filesize: `${Math.ceil(content.length / 1024)} KB`,
    fileContent: content.toString("base64"),
    fileUrl: await storeGeneratedFile(service, caller, fileName, content),
  };
}
