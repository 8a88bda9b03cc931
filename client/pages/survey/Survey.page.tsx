/*
 * Opens the questionnaire under its translated title when somebody is signed in; otherwise it
 * leaves for sign-in and draws nothing of the survey.
 */
import { leaveForSignIn } from "../../common/navigation/linked-page";
import { openPage } from "../../common/screen/page";
import { signedInUser } from "../../common/signed-in/user";
import { text } from "../../common/texts/labels";
import { SurveyPage } from "./survey-page";

const title = text("survey_title", "SCHOOL SURVEY ON VIOLENCE AND SAFETY PRINCIPAL QUESTIONNAIRE");

if (signedInUser()) openPage(<SurveyPage />, `Quorvane® - ${title}`);
else leaveForSignIn();
