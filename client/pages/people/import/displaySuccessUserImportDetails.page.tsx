/*
 * Opens ImportResults on the endpoint that brings the fixed, untranslated column headers and no
 * status column.
 */
import { text } from "../../../common/texts/labels";
import { openInnerPage } from "../../../frame/inner-page";
import { ImportResults } from "./import-results";

openInnerPage(
  <ImportResults endpoint="importUserDetails" />,
  text("menu_successful_imports", "Successful Imports"),
);
