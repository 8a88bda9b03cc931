/*
 * Opens the import results on the endpoint without the log.
 */
import { openInnerPage } from "../../frame/inner-page";
import { ImportResults } from "./import-results";

openInnerPage(<ImportResults endpoint="importUserDetails" />, "Imported Users");
