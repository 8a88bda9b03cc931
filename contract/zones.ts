import type { Envelope } from "./endpoint";

/** Below the address of the central zone directory, a service of its own. */
export const zoneDirectoryPath = "VoxtrelCentralws/services/restapi/UserProfileValidation/";

export interface ZoneList extends Envelope {
  zoneList?: { id: number; name: string }[];
}

/** The answer to a device that was registered with a zone: the zone's server, ending in "/". */
export interface ZoneServer extends Envelope {
  baseUrl?: string;
}
