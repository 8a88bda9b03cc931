/*
 * Opens ImportResults on the endpoint that brings the log columns, with the process status of each
 * row.
 */
import { text } from "../../../common/texts/labels";
import { openInnerPage } from "../../../frame/inner-page";
import { ImportResults } from "./import-results";

openInnerPage(
  <ImportResults endpoint="importUserDetailsWithLog" />,
  text("importbulkuser_userimportlog", "User Import Log"),
);
