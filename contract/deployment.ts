/** What differs between deployments. The service writes it into every page; a phone build has it built in. */
export interface Deployment {
  /** The server's address, ending in "/". */
  rootUrl: string;
  /** The identity server's address, ending in "/". */
  issuer: string;
  realms: { norvale: RealmClient; consumer: RealmClient };
  /** The HR portal's addresses by region, each ending in "/". */
  hrPortal: { apac: string; america: string; emea: string };
  supportWidget: { scriptUrl: string; logoUrl: string; integrity: string };
  mixpanelToken: string;
}

export interface RealmClient {
  realm: string;
  clientId: string;
}
