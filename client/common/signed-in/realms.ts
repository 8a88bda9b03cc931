/*
 * Picks one of the two sign-in realms from the settings kept in the browser's store, and builds
 * the OpenID Connect addresses on its server from the chosen profile.
 */
import type { RealmProfile, RealmProfiles } from "../settings";
import { local } from "../stores";

const profiles = () => local.read<RealmProfiles>("keyclockServerDetails");

export function getKeyclockRealmDetails(isNorvaleRealm: boolean): RealmProfile {
  const known = profiles();
  if (!known) throw new Error("The settings have not run in this browser.");
  return isNorvaleRealm ? known.norvale : known.consumer;
}

/**
 * Any name but the first realm's, null too, gives the consumer profile. Without stored settings
 * the call throws.
 */
export const getKeycloakRealmDetailsByRealm = (realm: string | null) =>
  getKeyclockRealmDetails(profiles()?.norvale.realm === realm);

export const realmAddress = ({ issuer, realm }: RealmProfile, name: string) =>
  `${issuer}realms/${realm}/protocol/openid-connect/${name}`;

/** Prefix of `state` in the window over the phone application, which redeems the code itself. */
export const phoneStatePrefix = "phone-";
