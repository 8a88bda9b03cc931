/*
 * Describes the editions whose screen texts can be updated, and works out where the texts of each
 * can go. targetsOf looks up the server of each environment in the deployment and joins it to the
 * paths of the edition.
 */
import type { Deployment } from "../../../../contract/deployment";
import { messagesPath, serviceRoots, servicesPath } from "../../../../contract/roots";

interface Edition {
  heading: string;
  suggestedIds: string;
  fieldId: string;
  boxClass: string;
  environments: Record<string, string>;
  servicePath: string;
  /** Below the server from which the label files are read: always the same one, or each its own. */
  filesPath: string;
  /**
   * The key of the server that supplies the files for every target. Without it, each target reads
   * from its own server.
   */
  filesServer?: string;
}

export const editions: Record<string, Edition> = {
  Education: {
    heading: "Educational Voxtrel",
    suggestedIds: "1,5,7,8,10,14,24,26",
    fieldId: "einputlanguageId",
    boxClass: "eduCheckBox",
    environments: { local: "local", qa: "QA", demo: "Demo", production: "Production" },
    servicePath: "Voxtrelws/services/restapi/Administration/",
    filesPath: "VoxtrelApp/messages/",
    filesServer: "education",
  },
  Corporate: {
    heading: "Corporate Voxtrel",
    suggestedIds: "1,11,24",
    fieldId: "cinputlanguageId",
    boxClass: "cduCheckBox",
    environments: { local: "local", qa: "QA", demo: "Demo", icdemo: "IcDemo", production: "Production" },
    servicePath: servicesPath + serviceRoots.restAdminWsUrl,
    filesPath: messagesPath,
  },
};

export interface Target {
  env: string;
  label: string;
  /** Of the administration services there, and of the label files for them. Production has neither. */
  service?: string;
  files?: string;
}

export function targetsOf(edition: Edition, { rootUrl, labelServers }: Deployment): Target[] {
  // local comes last, so it means this deployment's rootUrl even if labelServers has an entry of
  // that name.
  const servers: Record<string, string | undefined> = { ...labelServers, local: rootUrl };
  return Object.entries(edition.environments).map(([env, label]) => {
    const server = servers[env];
    // For "qa", Education reads its files from servers.education, while Corporate reads them from
    // servers.qa.
    const filesServer = servers[edition.filesServer ?? env];
    // A target that lacks either server keeps only its name and label.
    if (env === "production" || !server || !filesServer) return { env, label };
    return {
      env,
      label,
      service: server + edition.servicePath,
      files: filesServer + edition.filesPath,
    };
  });
}
