import { isStakeholder } from "../../../common/signed-in/user";
import { text } from "../../../common/texts/labels";
import { openInnerPage } from "../../../frame/inner-page";
import { reportKinds } from "./report-kinds";
import { ReportScreen } from "./report-screen";

// A mailed reminder leads everybody here, and stakeholders have a form of their own.
if (isStakeholder()) location.replace("stackholderfeedback");
else
  openInnerPage(
    <ReportScreen kind={reportKinds.incident} />,
    text("new_default_voxtrelheader", "Report Incident"),
  );
