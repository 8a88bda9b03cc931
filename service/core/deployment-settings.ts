/*
 * Turns named settings, read one at a time through the `optional` function a caller passes in,
 * into the values that pages work with. `deploymentSettings` puts its result together from the
 * helpers for social sign-in, realms, label servers and legal texts, while `mapSettings` stands
 * apart and gives the map's addresses and tiles. A setting left out falls back to a default,
 * `undefined` or an empty value. Label servers, map tiles or realms that do not fit throw a
 * `SettingsError`, so no half-built result comes back.
 */
import type { Deployment } from "../../contract/deployment";
import { basemapNames, type MapDeployment } from "../../contract/map-services";
import { address, exactAddress, optionalAddresses, type ReadSetting, SettingsError } from "./settings";

/** Settings for social sign-in. A local demo uses its stand-in pages. */
function socialNetwork(optional: ReadSetting, demoUrl: string | undefined): Deployment["social"] {
  const [appId, scriptUrl, dialogUrl, apiUrl] = demoUrl
    ? ["100000000000000", `${demoUrl}library.js`, `${demoUrl}dialog`, `${demoUrl}api/`]
    : ["APP_ID", "SCRIPT_URL", "DIALOG_URL", "API_URL"].map((name) => optional(`SOCIAL_${name}`));
  // All four or nothing: with only three of them set, the result is still `undefined`.
  if (!appId || !scriptUrl || !dialogUrl || !apiUrl) return undefined;
  return {
    appId,
    scriptUrl: exactAddress("SOCIAL_SCRIPT_URL", scriptUrl),
    dialogUrl: exactAddress("SOCIAL_DIALOG_URL", dialogUrl),
    apiUrl: address("SOCIAL_API_URL", apiUrl),
  };
}

/** Written as "qa=https://qa.example.org/ demo=https://demo.example.org/". */
function labelServers(setting = ""): Record<string, string> {
  const known = ["qa", "demo", "icdemo", "education"];
  const entries = setting.split(/\s+/).filter(Boolean);
  // A name given twice keeps its last address, and an unset list gives an empty record.
  return Object.fromEntries(
    entries.map((entry) => {
      const [name = "", ...rest] = entry.split("=");
      if (!known.includes(name))
        throw new SettingsError(`LABEL_SERVERS knows ${known.join(", ")}, not "${name}".`);
      return [name, address("LABEL_SERVERS", rest.join("="))];
    }),
  );
}

/** Written as {"streets": {"url": "https://tiles.example.org/{z}/{x}/{y}.png", "credit": "© Example"}}. */
function mapTiles(setting = "{}"): MapDeployment["tiles"] {
  const wrong = new SettingsError(
    `MAP_TILES must be JSON that gives a "url" and a "credit" for some of ${basemapNames.join(", ")}.`,
  );
  let tiles: MapDeployment["tiles"];
  try {
    // The spread makes an object of whatever the JSON holds: `null` or a number becomes `{}`,
    // which passes as no tiles, and a filled list gets keys such as "0", which the name check
    // refuses.
    tiles = { ...JSON.parse(setting) };
  } catch {
    throw wrong;
  }
  for (const [name, server] of Object.entries(tiles)) {
    if (!basemapNames.some((known) => known === name) || typeof server?.credit !== "string") throw wrong;
    if (new URL(exactAddress("MAP_TILES", server.url)).host.includes("{"))
      throw new SettingsError("MAP_TILES must name one host in each address.");
  }
  return tiles;
}

export function mapSettings(optional: ReadSetting) {
  // Names and variables are matched by position, so both lists must keep the same order.
  const [geocoderUrl, addressSearchUrl, logoLink] = optionalAddresses(
    optional,
    "GEOCODER_URL",
    "ADDRESS_SEARCH_URL",
    "MAP_LOGO_LINK",
  );
  return { geocoderUrl, addressSearchUrl, pages: { tiles: mapTiles(optional("MAP_TILES")), logoLink } };
}

function legalTexts(optional: ReadSetting): Deployment["legal"] {
  const [terms, privacy, gdpr] = optionalAddresses(optional, "TERMS_URL", "PRIVACY_URL", "GDPR_URL");
  return { terms, privacy, gdpr };
}

/** Whoever names one realm has everybody in it. */
function realms(optional: ReadSetting): Deployment["realms"] {
  const realm = optional("REALM");
  // With nothing set, the pairs are "norvale" with "quorvane" and "norvale-consumers" with
  // "consumerquorvane". With only REALM=acme, both are "acme" with "quorvane".
  const norvale = { realm: realm ?? "norvale", clientId: optional("REALM_CLIENT") ?? "quorvane" };
  const consumerRealm = optional("CONSUMER_REALM") ?? realm ?? "norvale-consumers";
  const isOne = consumerRealm === norvale.realm;
  const clientId = optional("CONSUMER_REALM_CLIENT") ?? (isOne ? norvale.clientId : "consumerquorvane");
  // Reached only when CONSUMER_REALM_CLIENT names another client than the shared realm has, as the
  // fallback above is equal by itself.
  if (isOne && clientId !== norvale.clientId)
    throw new SettingsError(`The realm "${consumerRealm}" is for everybody, so it takes one REALM_CLIENT.`);
  return { norvale, consumer: { realm: consumerRealm, clientId } };
}

interface Site {
  publicUrl: string;
  /**
   * When given, it is the issuer in place of `publicUrl`, and `managesElsewhere` becomes true.
   */
  identityUrl?: string;
  isLocalDemo: boolean;
}

/** The settings that every page is told. */
export function deploymentSettings(
  optional: ReadSetting,
  { publicUrl, identityUrl, isLocalDemo }: Site,
): Deployment {
  const setting = (name: string, otherwise: string) => optional(name) ?? otherwise;
  const analyticsUrl = optional("ANALYTICS_URL");
  const videoSite = optional("VIDEO_SITE_URL");
  const ownPage = `${publicUrl}${isLocalDemo ? "hr-portal/" : "CVoxtrelApp/index"}`;
  const hrPortal = (region: string) =>
    exactAddress(`HR_PORTAL_${region}`, setting(`HR_PORTAL_${region}`, ownPage));
  return {
    rootUrl: publicUrl,
    issuer: identityUrl ?? publicUrl,
    managesElsewhere: identityUrl !== undefined,
    realms: realms(optional),
    hrPortal: { apac: hrPortal("APAC"), america: hrPortal("AMERICA"), emea: hrPortal("EMEA") },
    zoneDirectory: address("ZONE_DIRECTORY_URL", setting("ZONE_DIRECTORY_URL", publicUrl)),
    social: socialNetwork(
      optional,
      isLocalDemo && !optional("SOCIAL_APP_ID") ? `${publicUrl}social-network/` : undefined,
    ),
    videoSite: videoSite ? address("VIDEO_SITE_URL", videoSite) : "",
    labelServers: labelServers(optional("LABEL_SERVERS")),
    legal: legalTexts(optional),
    supportWidget: {
      scriptUrl: setting("SUPPORT_SCRIPT_URL", ""),
      logoUrl: setting("SUPPORT_LOGO_URL", ""),
      integrity: setting("SUPPORT_SCRIPT_INTEGRITY", ""),
    },
    analyticsUrl: analyticsUrl ? address("ANALYTICS_URL", analyticsUrl) : "",
    mixpanelToken: setting("ANALYTICS_TOKEN", ""),
  };
}
