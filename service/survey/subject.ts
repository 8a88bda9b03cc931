/*
 * Joins the survey's handlers and demo function into one subject, typed by the contract.
 */
import type { survey } from "../../contract/survey";
import type { ServiceSubject } from "../requests/subject";
import { addSurvey } from "./demo";
import { surveyHandlers } from "./endpoints";

export const subject: ServiceSubject<typeof survey> = { handlers: surveyHandlers, demo: addSurvey };
