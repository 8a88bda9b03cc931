import { openInnerPage } from "../../../frame/inner-page";
import { PageConfiguration } from "./page-configuration";

openInnerPage(
  <PageConfiguration projectsFailed="Your session has timed out OR Something went wrong please login again" />,
  "Orvix - Config Page",
);
