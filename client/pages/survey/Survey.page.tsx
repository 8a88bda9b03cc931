import { text } from "../../common/labels";
import { leaveForSignIn } from "../../common/linked-page";
import { openPage } from "../../common/page";
import { signedInUser } from "../../common/user";
import { SurveyPage } from "./survey-page";

const title = text("survey_title", "SCHOOL SURVEY ON VIOLENCE AND SAFETY PRINCIPAL QUESTIONNAIRE");

if (signedInUser()) openPage(<SurveyPage />, `Quorvane® - ${title}`);
else leaveForSignIn();
