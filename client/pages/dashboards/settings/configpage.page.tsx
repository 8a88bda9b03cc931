/*
 * Opens the shared `PageConfiguration` with `timedOut` for a failure of the projects.
 */
import { timedOut } from "../../../common/request/answer-texts";
import { openInnerPage } from "../../../frame/inner-page";
import { PageConfiguration } from "./page-configuration";

openInnerPage(<PageConfiguration projectsFailed={timedOut} />, "Orvix - Config Page");
