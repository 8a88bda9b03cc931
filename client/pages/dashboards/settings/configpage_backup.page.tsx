/*
 * Opens the shared `PageConfiguration`, with a failure of the projects reported as a failed
 * "getProjects".
 */
import { operationFailed } from "../../../common/request/answer-texts";
import { openInnerPage } from "../../../frame/inner-page";
import { PageConfiguration } from "./page-configuration";

openInnerPage(<PageConfiguration projectsFailed={operationFailed("getProjects")} />, "Orvix - Config Page");
