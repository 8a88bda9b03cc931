import { openInnerPage } from "../../frame/inner-page";
import { ImportResults } from "./import-results";

openInnerPage(<ImportResults endpoint="importUserDetailsWithLog" />, "User Import Log");
