import { text } from "../../../common/texts/labels";
import { openInnerPage } from "../../../frame/inner-page";
import { reportKinds } from "./report-kinds";
import { ReportScreen } from "./report-screen";

openInnerPage(
  <ReportScreen kind={reportKinds.incident} />,
  text("new_default_voxtrelheader", "Report Incident"),
);
