/*
 * Applies the deployment's settings, then shows the entry page unless startFromPortal() reports
 * that it took over.
 */
import { deployment } from "./common/deployment";
import { openPage } from "./common/page";
import { runSettings } from "./common/settings";
import { EntryPage } from "./sign-in/entry-page";
import { startFromPortal } from "./sign-in/identity-sign-in";

runSettings(deployment);
if (!startFromPortal()) openPage(<EntryPage />);
