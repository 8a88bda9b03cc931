/*
 * Checks how a stored address yields a document's name, and which sent values may become a link at
 * all.
 */
import { expect, test } from "vitest";
import { session } from "../common/stores";
import { attachmentAddress, attachmentName, isPdf } from "./attachment";

// "171_a_b_c.pdf" splits at "_" into 171, a, b and c.pdf; the second piece plus ".pdf" gives
// "a.pdf". Without "_" the whole segment stays.
test.each([
  ["https://x.org/poi/171_report_99.pdf", "report.pdf"],
  ["https://x.org/poi/171_Rota%20of%20May_9.pdf", "Rota of May.pdf"],
  ["https://x.org/poi/171_a_b_c.pdf", "a.pdf"],
  ["https://x.org/poi/x_report.pdf", "report.pdf.pdf"],
  ["https://x.org/poi/report.pdf", "report.pdf"],
  ["https://x.org/poi/1_100%_2.pdf", "100%.pdf"],
])("the document at %s is called %s", (address, name) => {
  expect(isPdf(address)).toBe(true);
  expect(attachmentName(address)).toBe(name);
});

test.each([
  ["https://x.org/a.png", "https://x.org/a.png"],
  ["/resources/a.png", "/resources/a.png"],
  ["171_a_9.jpeg", "https://x.org/images/poi/171_a_9.jpeg"],
  ["javascript:alert(1)", undefined],
  ["JavaScript:alert(1)//pdf", undefined],
  ["data:text/html,x", undefined],
  ["//elsewhere.org/a.png", undefined],
  ["", undefined],
  [null, undefined],
])("%j leads to %s", (sent, address) => {
  // Only the bare name reads this folder. "poi/" is appended directly, so the value needs its
  // closing slash.
  session.set("clientImageResourcePath", "https://x.org/images/");
  expect(attachmentAddress(sent)).toBe(address);
});
