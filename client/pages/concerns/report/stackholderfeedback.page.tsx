/*
 * Opens the report form as an inner page, set up with the feedback kind and its title.
 */
import { text } from "../../../common/texts/labels";
import { openInnerPage } from "../../../frame/inner-page";
import { reportKinds } from "./report-kinds";
import { ReportScreen } from "./report-screen";

openInnerPage(
  <ReportScreen kind={reportKinds.feedback} />,
  text("new_default_stackholderheader", "Report Feedback"),
);
