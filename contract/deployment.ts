import type { MapDeployment } from "./map-services";

/** What differs between deployments. The service writes it into every page; a phone build has it built in. */
export interface Deployment {
  /** The server's address, ending in "/". */
  rootUrl: string;
  /** The identity server's address, ending in "/". */
  issuer: string;
  /** Another identity server has the accounts and passwords: no page offers to register or to change a password. */
  managesElsewhere: boolean;
  realms: { norvale: RealmClient; consumer: RealmClient };
  /** The HR portal's addresses by region, each ending in "/". */
  hrPortal: { apac: string; america: string; emea: string };
  /** The central directory of zones, ending in "/". */
  zoneDirectory: string;
  /** The social network whose accounts may sign in; none where nobody has set it. */
  social?: { appId: string; scriptUrl: string; dialogUrl: string; apiUrl: string };
  /** The public site that holds the video tour; empty without one. */
  videoSite: string;
  /** Other servers that take their screen texts from here, by environment. */
  labelServers: Record<string, string>;
  /** Where the operator's legal texts stand. Without an address their names are no links. */
  legal: { terms?: string; privacy?: string; gdpr?: string };
  supportWidget: { scriptUrl: string; logoUrl: string; integrity: string };
  /** Where product analytics are sent, ending in "/"; empty for nowhere. */
  analyticsUrl: string;
  mixpanelToken: string;
  /** Differs after an upgrade that brings other screen texts. */
  textsVersion?: string;
  /** In the map pages only. */
  map?: MapDeployment;
}

export interface RealmClient {
  realm: string;
  clientId: string;
}
