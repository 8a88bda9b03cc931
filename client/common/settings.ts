import type { Deployment } from "../../contract/deployment";
import {
  messagesPath,
  passwordPagesPath,
  picturesPath,
  type ServiceRoot,
  serviceRoots,
  servicesPath,
} from "../../contract/roots";
import { local, session } from "./stores";
import { clearButDrafts } from "./typed/drafts";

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

/** The service roots in the order of writing, with the picture folder among them. */
function serviceKeys(root: string, services: string): Key[] {
  const folders = Object.entries(serviceRoots).filter(([, path]) => path);
  const keys = folders.map(([key, path]): Key => [key, `${root}${services}${path}`]);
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

/** The settings common to all editions, which differ only in their service and label addresses. */
const editionKeys = (rootUrl: string, services: string, messages: string): Key[] => [
  ["recordsPerPage", "20"],
  ["sessionFromPageName", "index"],
  ...serviceKeys(rootUrl, services),
  ...searchKeys,
  ["langugaePageCalling", rootUrl + messages],
  ["globalteacherSelected", "-1"],
];

/**
 * The settings of the older pages. They keep the rest of the session store, and write the registration root only
 * on request.
 */
export function storeEarlierSettings(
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

/** Clears the session store, except for drafts, and writes the settings. Only pages before sign-in call it. */
export function runSettings(deployment: Deployment) {
  clearButDrafts();
  const languageId = local.get("selectedLanguageId") || "1";
  for (const [key, value] of settingsKeys(deployment, languageId)) session.set(key, value);
  local.write("keyclockServerDetails", realmProfiles(deployment));
  local.set("mixpanelToken", deployment.mixpanelToken);
}

/** The complete address of a service endpoint. */
export const serviceAddress = (root: ServiceRoot, endpoint: string) => `${session.get(root)}${endpoint}`;
