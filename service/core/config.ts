import { randomBytes } from "node:crypto";
import { isIP } from "node:net";
import { resolve } from "node:path";
import type { Deployment } from "../../contract/deployment";
import { basemapNames, type MapDeployment } from "../../contract/map-services";

/** Takes a phone number and a text over HTTP. */
export interface Gateway {
  url: string;
  token?: string;
}

export interface Config {
  port: number;
  host: string;
  /** The address that people open, ending in "/". */
  publicUrl: string;
  dataDir: string;
  databaseUrl?: string;
  demo: boolean;
  demoPassword: string;
  /** A demo that only this machine can reach. Stand-in pages replace the outside systems. */
  isLocalDemo: boolean;
  /** The demo password is the published default, which is allowed on this machine only. */
  hasBuiltInPassword: boolean;
  smtpUrl?: string;
  mailFrom: string;
  sms?: Gateway;
  voice?: Gateway;
  /** Addresses and ranges whose `X-Forwarded-For` is believed. */
  trustedProxies: string[];
  /** Senders that the limits by address do not apply to. */
  unlimitedAddresses: string[];
  /** What one person may attach in a day. */
  dailyUploadBytes: number;
  /** The messages that one organisation may send in a day, on each channel. */
  dailyMessages: number;
  /** The HR portal signs its tokens with it. */
  hrPortalKey?: string;
  /** Set when another identity server serves instead of the local one. */
  identityUrl?: string;
  identitySecret?: string;
  /** Without a translation service, a built-in phrase list is used. */
  translation?: { url: string; key: string };
  /** The codes, in lower case, of the clients in which anybody may register without an invite code. */
  selfRegistration: string[];
  /** Without these addresses the built-in list of places is searched. They may hold keys: no page learns them. */
  map: { geocoderUrl?: string; addressSearchUrl?: string; pages: MapDeployment };
  deployment: Deployment;
}

const builtInDemoPassword = "Concern-2026";

export class SettingsError extends Error {}

function address(name: string, value: string): string {
  const whole = exactAddress(name, value);
  return whole.endsWith("/") ? whole : `${whole}/`;
}

function exactAddress(name: string, value: string): string {
  let url: URL;
  try {
    url = new URL(value);
  } catch {
    throw new SettingsError(`${name} must be a whole address such as https://example.org/, not "${value}".`);
  }
  if (!/^https?:$/.test(url.protocol))
    throw new SettingsError(`${name} must begin with http:// or https://.`);
  return url.href;
}

const isOwnMachine = (host: string) => ["127.0.0.1", "::1", "[::1]", "localhost"].includes(host);

type Optional = (name: string) => string | undefined;

/** Settings for social sign-in. A local demo uses its stand-in pages. */
function socialNetwork(optional: Optional, demoUrl: string | undefined): Deployment["social"] {
  const [appId, scriptUrl, dialogUrl, apiUrl] = demoUrl
    ? ["100000000000000", `${demoUrl}library.js`, `${demoUrl}dialog`, `${demoUrl}api/`]
    : ["APP_ID", "SCRIPT_URL", "DIALOG_URL", "API_URL"].map((name) => optional(`SOCIAL_${name}`));
  if (!appId || !scriptUrl || !dialogUrl || !apiUrl) return undefined;
  return {
    appId,
    scriptUrl: exactAddress("SOCIAL_SCRIPT_URL", scriptUrl),
    dialogUrl: exactAddress("SOCIAL_DIALOG_URL", dialogUrl),
    apiUrl: address("SOCIAL_API_URL", apiUrl),
  };
}

/** A local demo generates a key at each start; its tokens last only minutes. */
function portalKey(optional: Optional, isLocalDemo: boolean): string | undefined {
  const key = optional("HR_PORTAL_KEY");
  if (key && key.length < 32) throw new SettingsError("HR_PORTAL_KEY must have 32 characters or more.");
  return key ?? (isLocalDemo ? randomBytes(32).toString("hex") : undefined);
}

function gateway(optional: Optional, name: string): Gateway | undefined {
  const url = optional(`${name}_URL`);
  return url ? { url: exactAddress(`${name}_URL`, url), token: optional(`${name}_TOKEN`) } : undefined;
}

function limits(optional: Optional) {
  const addresses = (name: string, otherwise = "") => {
    const entries = (optional(name) ?? otherwise).split(/[\s,]+/).filter(Boolean);
    const wrong = entries.find((entry) => !isIP(entry.replace(/\/\d+$/, "")));
    if (wrong) throw new SettingsError(`${name} takes IP addresses, not "${wrong}".`);
    return entries;
  };
  const megabytes = Number(optional("UPLOAD_MB_PER_DAY") ?? 200);
  if (!Number.isInteger(megabytes) || megabytes < 0)
    throw new SettingsError("UPLOAD_MB_PER_DAY must be a whole number of megabytes.");
  const dailyMessages = Number(optional("MESSAGES_PER_DAY") ?? 10_000);
  if (!Number.isInteger(dailyMessages) || dailyMessages < 0 || dailyMessages > 1e9)
    throw new SettingsError("MESSAGES_PER_DAY must be a whole number of messages.");
  return {
    dailyMessages,
    trustedProxies: addresses("TRUSTED_PROXIES", "127.0.0.0/8 ::1"),
    unlimitedAddresses: addresses("UNLIMITED_ADDRESSES"),
    dailyUploadBytes: megabytes * 1024 * 1024,
  };
}

/** Written as "qa=https://qa.example.org/ demo=https://demo.example.org/". */
function labelServers(setting = ""): Record<string, string> {
  const known = ["qa", "demo", "icdemo", "education"];
  const entries = setting.split(/\s+/).filter(Boolean);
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

const optionalAddresses = (optional: Optional, ...names: string[]) =>
  names.map((name) => {
    const value = optional(name);
    return value && exactAddress(name, value);
  });

function mapSettings(optional: Optional): Config["map"] {
  const [geocoderUrl, addressSearchUrl, logoLink] = optionalAddresses(
    optional,
    "GEOCODER_URL",
    "ADDRESS_SEARCH_URL",
    "MAP_LOGO_LINK",
  );
  return { geocoderUrl, addressSearchUrl, pages: { tiles: mapTiles(optional("MAP_TILES")), logoLink } };
}

function legalTexts(optional: Optional): Deployment["legal"] {
  const [terms, privacy, gdpr] = optionalAddresses(optional, "TERMS_URL", "PRIVACY_URL", "GDPR_URL");
  return { terms, privacy, gdpr };
}

export function readConfig(env: NodeJS.ProcessEnv = process.env): Config {
  const optional = (name: string) => env[name]?.trim() || undefined;
  const setting = (name: string, otherwise: string) => optional(name) ?? otherwise;
  const port = Number(setting("PORT", "8080"));
  if (!Number.isInteger(port) || port < 1 || port > 65535)
    throw new SettingsError(`PORT must be a number from 1 to 65535, not "${env.PORT}".`);
  const host = setting("HOST", "127.0.0.1");
  const demo = setting("DEMO", "yes") !== "no";
  const demoPassword = setting("DEMO_PASSWORD", builtInDemoPassword);
  const publicUrl = address(
    "PUBLIC_URL",
    setting("PUBLIC_URL", `http://${host.includes(":") ? `[${host}]` : host}:${port}/`),
  );
  // Behind a proxy, others reach a service that listens on this machine only.
  const isLocal = isOwnMachine(host) && isOwnMachine(new URL(publicUrl).hostname);
  const hasBuiltInPassword = demoPassword === builtInDemoPassword;
  if (demo && !isLocal && hasBuiltInPassword)
    throw new SettingsError(
      "Others can reach this service, and the demo organisation still has its published password. " +
        "Set DEMO_PASSWORD to one of your own, or DEMO=no.",
    );
  const isLocalDemo = demo && isLocal;
  const identity = optional("IDENTITY_URL");
  const identityUrl = identity && address("IDENTITY_URL", identity);
  const analyticsUrl = optional("ANALYTICS_URL");
  const translationUrl = optional("TRANSLATION_URL");
  const videoSite = optional("VIDEO_SITE_URL");
  const hrPortal = (region: string) =>
    address(`HR_PORTAL_${region}`, setting(`HR_PORTAL_${region}`, `${publicUrl}hr-portal/`));
  return {
    port,
    host,
    publicUrl,
    dataDir: resolve(setting("DATA_DIR", ".data")),
    databaseUrl: optional("DATABASE_URL"),
    demo,
    demoPassword,
    isLocalDemo,
    hasBuiltInPassword,
    smtpUrl: optional("SMTP_URL"),
    mailFrom: setting("MAIL_FROM", "no-reply@localhost"),
    sms: gateway(optional, "SMS"),
    voice: gateway(optional, "VOICE"),
    ...limits(optional),
    hrPortalKey: portalKey(optional, isLocalDemo),
    identityUrl,
    identitySecret: optional("IDENTITY_SECRET"),
    selfRegistration: setting("SELF_REGISTRATION", demo ? "Kestrin Services Ltd" : "")
      .toLowerCase()
      .split(",")
      .map((code) => code.trim())
      .filter(Boolean),
    translation: translationUrl
      ? {
          url: address("TRANSLATION_URL", translationUrl),
          key: setting("TRANSLATION_KEY", ""),
        }
      : undefined,
    map: mapSettings(optional),
    deployment: {
      rootUrl: publicUrl,
      issuer: identityUrl ?? publicUrl,
      realms: {
        norvale: { realm: setting("REALM", "norvale"), clientId: setting("REALM_CLIENT", "quorvane") },
        consumer: {
          realm: setting("CONSUMER_REALM", "norvale-consumers"),
          clientId: setting("CONSUMER_REALM_CLIENT", "consumerquorvane"),
        },
      },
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
    },
  };
}
