/*
 * Checks how the file name and the content handed to `onSuccess` depend on the browser and on the
 * file's type. Each row stubs the user agent, reads a two-byte file and compares the result.
 */
import { afterEach, expect, test, vi } from "vitest";
import { readImageFileService } from "./read-image-file";

afterEach(() => vi.unstubAllGlobals());

// Columns: user agent, name, type, expected name, expected content. "aGk=" is "hi" in base64. The
// first row shows that the type decides, not the ending: "a.txt" as image/png comes back as bare
// base64.
test.each([
  ["Linux", "a.txt", "image/png", "a.txt", "aGk="],
  ["Linux", "a.pdf", "application/pdf", "a.pdf", "data:application/pdf;base64,aGk="],
  ["Android", "image%3A12", "", "image_12.png", "aGk="],
])("on %s, %s of type %j", async (userAgent, name, type, fileName, fileContent) => {
  vi.stubGlobal("navigator", { userAgent });
  const files = [new File(["hi"], name, { type })] as unknown as FileList;
  const onSuccess = vi.fn();
  await readImageFileService({ fileObject: { files }, displayDivId: "preview", onSuccess });
  expect(onSuccess).toHaveBeenCalledWith({ fileName, fileContent });
});
