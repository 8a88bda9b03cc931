import { openPage } from "../../common/page";
import { signedInUser } from "../../common/user";
import { SurveyPage } from "./survey-page";

const title = "Quorvane® - SCHOOL SURVEY ON VIOLENCE AND SAFETY PRINCIPAL QUESTIONNAIRE";

if (signedInUser()) openPage(<SurveyPage />, title);
else location.replace("../index");
