import type { Deployment } from "../../contract/deployment";
import {
  messagesPath,
  passwordPagesPath,
  picturesPath,
  type ServiceRoot,
  serviceRoots,
  servicesPath,
} from "../../contract/roots";
import { clearButDrafts } from "./drafts";
import { local, session } from "./stores";

export interface RealmProfile {
  issuer: string;
  realm: string;
  clientId: string;
  /** Where the identity server returns to after sign-in: the entry page. */
  ApplicationUrl: string;
  post_logout_redirect_uri: string;
  Hcm_post_logout_redirect_uri_apac?: string;
  Hcm_post_logout_redirect_uri_america?: string;
  Hcm_post_logout_redirect_uri_emea?: string;
}
export type RealmProfiles = Record<"norvale" | "consumer", RealmProfile>;

function realmProfiles({ rootUrl, issuer, realms, hrPortal }: Deployment): RealmProfiles {
  const entryPage = `${rootUrl}CVoxtrelApp/index`;
  const profile = (name: "norvale" | "consumer") => ({
    issuer,
    ...realms[name],
    ApplicationUrl: entryPage,
    post_logout_redirect_uri: entryPage,
  });
  return {
    norvale: {
      ...profile("norvale"),
      Hcm_post_logout_redirect_uri_apac: hrPortal.apac,
      Hcm_post_logout_redirect_uri_america: hrPortal.america,
      Hcm_post_logout_redirect_uri_emea: hrPortal.emea,
    },
    consumer: profile("consumer"),
  };
}

type Key = [key: string, value: string];

/** The keys that follow the administration root, and where among the service roots the pictures stand. */
function serviceKeys(root: string, services: string): Key[] {
  const keys = Object.entries(serviceRoots).map(([key, path]): Key => [key, `${root}${services}${path}`]);
  keys.splice(5, 0, ["clientImageResourcePath", root + picturesPath]);
  return keys;
}

/** Start values of the case inbox's search. The last date is the first of January. */
const searchKeys: Key[] = [
  ["inboxSearchViewOn", "N"],
  ["globReporterName", ""],
  ["globCategoryName", ""],
  ["globLocationName", ""],
  ["globVoxtrelComment", ""],
  ["globFromDate", "01/01/1900"],
  ["globToDate", "01/01/2175"],
  ["globPageName", ""],
  ["selSearchBoxId", ""],
];

/** What the settings of every edition hold; they differ in where the services and the label files stand. */
const editionKeys = (rootUrl: string, services: string, messages: string): Key[] => [
  ["recordsPerPage", "20"],
  ["sessionFromPageName", "index"],
  ...serviceKeys(rootUrl, services),
  ...searchKeys,
  ["langugaePageCalling", rootUrl + messages],
  ["globalteacherSelected", "-1"],
];

/**
 * The settings of the older pages. They leave everything else in the tab as it is, and write no address for
 * registrations unless the page asks for it.
 */
export function keepEarlierSettings(
  rootUrl: string,
  { services = passwordPagesPath, withRegistration = false } = {},
) {
  session.set("rootUrl", rootUrl);
  session.set("restWsUrl", rootUrl + services);
  for (const [key, value] of editionKeys(rootUrl, services, "VoxtrelApp/messages/"))
    if (withRegistration || key !== "registrationWsUrl") session.set(key, value);
}

/** All session keys that the settings leave, in the order of writing. */
function settingsKeys(deployment: Deployment, languageId: string): Key[] {
  const { rootUrl, supportWidget } = deployment;
  return [
    ["restWsUrl", rootUrl + servicesPath],
    ["sessionLanguageId", languageId],
    ["rootUrl", rootUrl],
    ["helvoLogoUrl", supportWidget.logoUrl],
    ["helvoScriptUrl", supportWidget.scriptUrl],
    ["productCode", "Voxtrel"],
    ...editionKeys(rootUrl, servicesPath, messagesPath),
  ];
}

/**
 * Starts the tab afresh: the session store is emptied, whoever was signed in there. Only what people have typed and
 * not sent waits for them.
 * Only the pages of the way in call it, before anything else; inner pages live on what it left.
 */
export function runSettings(deployment: Deployment) {
  clearButDrafts();
  const languageId = local.get("selectedLanguageId") || "1";
  for (const [key, value] of settingsKeys(deployment, languageId)) session.set(key, value);
  local.write("keyclockServerDetails", realmProfiles(deployment));
  local.set("mixpanelToken", deployment.mixpanelToken);
}

/** The complete address of a service endpoint. */
export const serviceAddress = (root: ServiceRoot, endpoint: string) => `${session.get(root)}${endpoint}`;
