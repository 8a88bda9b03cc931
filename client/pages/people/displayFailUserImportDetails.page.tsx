/*
 * Opens the import results on the endpoint with the log, under a translated title.
 */
import { text } from "../../common/labels";
import { openInnerPage } from "../../frame/inner-page";
import { ImportResults } from "./import-results";

openInnerPage(
  <ImportResults endpoint="importUserDetailsWithLog" />,
  text("importbulkuser_userimportlog", "User Import Log"),
);
