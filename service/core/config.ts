import { type BlockList, isIP } from "node:net";
import { resolve } from "node:path";
import type { Deployment } from "../../contract/deployment";
import type { MapDeployment } from "../../contract/map-services";
import { addressList, isAddressRange, isThisMachine } from "./addresses";
import { deploymentSettings, mapSettings } from "./deployment-settings";
import { randomSecret } from "./secrets";
import { address, exactAddress, type ReadSetting, SettingsError, wholeNumber } from "./settings";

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
  unlimitedAddresses: BlockList;
  /** What one person may attach in a day. */
  dailyUploadBytes: number;
  /** What one person may report. */
  hourlyReports: number;
  dailyReports: number;
  /** The messages that one organisation may send in a day, on each channel. */
  dailyMessages: number;
  /** When personal records are deleted. */
  retentionDays: { mailTexts: number; records: number };
  /** The HR portal signs its tokens with it. */
  hrPortalKey?: string;
  /** Set when another identity server serves instead of the local one. */
  identityUrl?: string;
  identitySecret?: string;
  /** How long who is signed in stays in while that identity server gives no answer. */
  identityOutageMinutes: number;
  /** Without a translation service, a built-in phrase list is used. */
  translation?: { url: string; key: string };
  /** Mail domains, in lower case, whose people sign in at the operator's realm; everybody else at the consumer realm. */
  realmDomains: string[];
  /** The codes, in lower case, of the clients in which anybody may register without an invite code. */
  selfRegistration: string[];
  /** Without these addresses the built-in list of places is searched. They may hold keys: no page learns them. */
  map: { geocoderUrl?: string; addressSearchUrl?: string; pages: MapDeployment };
  deployment: Deployment;
}

const builtInDemoPassword = "Concern-2026";

/** A local demo generates a key at each start; its tokens last only minutes. */
function portalKey(optional: ReadSetting, isLocalDemo: boolean): string | undefined {
  const key = optional("HR_PORTAL_KEY");
  if (key && key.length < 32) throw new SettingsError("HR_PORTAL_KEY must have 32 characters or more.");
  return key ?? (isLocalDemo ? randomSecret() : undefined);
}

function gateway(optional: ReadSetting, name: string): Gateway | undefined {
  const url = optional(`${name}_URL`);
  return url ? { url: exactAddress(`${name}_URL`, url), token: optional(`${name}_TOKEN`) } : undefined;
}

function limits(optional: ReadSetting) {
  const addresses = (name: string, otherwise = "") => {
    const entries = (optional(name) ?? otherwise).split(/[\s,]+/).filter(Boolean);
    const wrong = entries.find((entry) => !isAddressRange(entry));
    if (wrong)
      throw new SettingsError(`${name} takes IP addresses and ranges such as 10.0.0.0/8, not "${wrong}".`);
    return entries;
  };
  return {
    dailyMessages: wholeNumber(optional, "MESSAGES_PER_DAY", 10_000),
    hourlyReports: wholeNumber(optional, "REPORTS_PER_HOUR", 60, { min: 1 }),
    dailyReports: wholeNumber(optional, "REPORTS_PER_DAY", 200, { min: 1 }),
    trustedProxies: addresses("TRUSTED_PROXIES", "127.0.0.0/8 ::1"),
    unlimitedAddresses: addressList(addresses("UNLIMITED_ADDRESSES")),
    dailyUploadBytes: wholeNumber(optional, "UPLOAD_MB_PER_DAY", 200) * 1024 * 1024,
  };
}

function publicAddress(value: string) {
  const url = address("PUBLIC_URL", value);
  if (new URL(url).pathname === "/") return url;
  throw new SettingsError("PUBLIC_URL must end after the host: the pages cannot lie in a folder of it.");
}

function mailSender(optional: ReadSetting, publicUrl: string): string {
  const { hostname } = new URL(publicUrl);
  const domain = isIP(hostname.replace(/[[\]]/g, "")) ? "localhost" : hostname;
  const sender = optional("MAIL_FROM") ?? `no-reply@${domain}`;
  if (/[^\s<]@[^\s>]/.test(sender)) return sender;
  throw new SettingsError("MAIL_FROM must hold a mail address, such as no-reply@example.org.");
}

export function readConfig(env: NodeJS.ProcessEnv = process.env): Config {
  const optional = (name: string) => env[name]?.trim() || undefined;
  const setting = (name: string, otherwise: string) => optional(name) ?? otherwise;
  const entries = (name: string, otherwise: string) =>
    setting(name, otherwise)
      .toLowerCase()
      .split(",")
      .map((entry) => entry.trim())
      .filter(Boolean);
  const port = wholeNumber(optional, "PORT", 8080, { min: 1, max: 65535 });
  const host = setting("HOST", "127.0.0.1");
  const demo = setting("DEMO", "yes") !== "no";
  const demoPassword = setting("DEMO_PASSWORD", builtInDemoPassword);
  const ownUrl = `http://${host.includes(":") ? `[${host}]` : host}:${port}/`;
  if (!optional("PUBLIC_URL") && !URL.canParse(ownUrl))
    throw new SettingsError(
      "HOST must be an address or a name alone, such as 127.0.0.1, without http:// or a port.",
    );
  const publicUrl = publicAddress(setting("PUBLIC_URL", ownUrl));
  // Behind a proxy, others reach a service that listens on this machine only.
  const isLocal = isThisMachine(host) && isThisMachine(new URL(publicUrl).hostname);
  const hasBuiltInPassword = demoPassword === builtInDemoPassword;
  if (demo && !isLocal && hasBuiltInPassword)
    throw new SettingsError(
      "Others can reach this service, and the demo organisation still has its published password. " +
        "Set DEMO_PASSWORD to one of your own, or DEMO=no.",
    );
  const isLocalDemo = demo && isLocal;
  const identity = optional("IDENTITY_URL");
  const identityUrl = identity && address("IDENTITY_URL", identity);

  const translationUrl = optional("TRANSLATION_URL");
  const databaseUrl = optional("DATABASE_URL");
  const smtpUrl = optional("SMTP_URL");

  return {
    port,
    host,
    publicUrl,
    dataDir: resolve(setting("DATA_DIR", ".data")),
    databaseUrl:
      databaseUrl && exactAddress("DATABASE_URL", databaseUrl, ["postgres", "postgresql", "socket"]),
    demo,
    demoPassword,
    isLocalDemo,
    hasBuiltInPassword,
    smtpUrl: smtpUrl && exactAddress("SMTP_URL", smtpUrl, ["smtp", "smtps"]),
    mailFrom: mailSender(optional, publicUrl),
    sms: gateway(optional, "SMS"),
    voice: gateway(optional, "VOICE"),
    ...limits(optional),
    retentionDays: {
      mailTexts: wholeNumber(optional, "KEEP_MAILS_DAYS", 30, { min: 1, max: 36_500 }),
      records: wholeNumber(optional, "KEEP_RECORDS_DAYS", 90, { min: 1, max: 36_500 }),
    },
    hrPortalKey: portalKey(optional, isLocalDemo),
    identityUrl,
    identitySecret: optional("IDENTITY_SECRET"),
    identityOutageMinutes: wholeNumber(optional, "IDENTITY_OUTAGE_MINUTES", 30, { max: 1440 }),
    realmDomains: entries("REALM_DOMAINS", demo ? "norvale.example" : ""),
    selfRegistration: entries("SELF_REGISTRATION", demo ? "Kestrin Services Ltd" : ""),
    translation: translationUrl
      ? {
          url: address("TRANSLATION_URL", translationUrl),
          key: setting("TRANSLATION_KEY", ""),
        }
      : undefined,
    map: mapSettings(optional),
    deployment: deploymentSettings(optional, { publicUrl, identityUrl, isLocalDemo }),
  };
}

/** Where people sign in, also by the links of mails. */
export const entryPageOf = ({ publicUrl }: Pick<Config, "publicUrl">) => `${publicUrl}CVoxtrelApp/index`;
