import type { Config } from "../core/config";
import { standInNetwork } from "./demo/network";

export interface NetworkPost {
  /** The network's own, which never changes. */
  id: string;
  postedAt: Date;
  text: string;
  /** A language code such as "en". */
  language: string;
}

export interface SocialNetwork {
  /** The recent public posts of an account; none for a handle that the network does not know. */
  postsOf(network: string, handle: string): Promise<NetworkPost[]>;
}

/** No real network is connected: only the demo has one. */
export const socialNetworkOf = (config: Config): SocialNetwork | undefined =>
  config.demo ? standInNetwork : undefined;

/** "POI_TWITTER" as "twitter". */
export const networkOf = (sourceType: string) => sourceType.replace("POI_", "").toLowerCase();
