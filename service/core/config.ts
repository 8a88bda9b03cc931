import { resolve } from "node:path";
import type { Deployment } from "../../contract/deployment";

export interface Config {
  port: number;
  host: string;
  /** The address that people open, ending in "/". */
  publicUrl: string;
  dataDir: string;
  databaseUrl?: string;
  demo: boolean;
  demoPassword: string;
  smtpUrl?: string;
  mailFrom: string;
  /** Set when another identity server serves instead of the local one. */
  identityUrl?: string;
  identitySecret?: string;
  /** Without it a short list of phrases translates. */
  translation?: { url: string; key: string };
  deployment: Deployment;
}

const builtInDemoPassword = "Concern-2026";

export class SettingsError extends Error {}

function address(name: string, value: string): string {
  let url: URL;
  try {
    url = new URL(value);
  } catch {
    throw new SettingsError(`${name} must be a whole address such as https://example.org/, not "${value}".`);
  }
  if (!/^https?:$/.test(url.protocol))
    throw new SettingsError(`${name} must begin with http:// or https://.`);
  return url.href.endsWith("/") ? url.href : `${url.href}/`;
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
  const isLocal = ["127.0.0.1", "::1", "localhost"].includes(host);
  if (demo && !isLocal && demoPassword === builtInDemoPassword)
    throw new SettingsError(
      "Others can reach this service, and the demo organisation still has its published password. " +
        "Set DEMO_PASSWORD to one of your own, or DEMO=no.",
    );
  const publicUrl = address(
    "PUBLIC_URL",
    setting("PUBLIC_URL", `http://${host.includes(":") ? `[${host}]` : host}:${port}/`),
  );
  const identity = optional("IDENTITY_URL");
  const identityUrl = identity && address("IDENTITY_URL", identity);
  const translationUrl = optional("TRANSLATION_URL");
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
    smtpUrl: optional("SMTP_URL"),
    mailFrom: setting("MAIL_FROM", "no-reply@localhost"),
    identityUrl,
    identitySecret: optional("IDENTITY_SECRET"),
    translation: translationUrl
      ? {
          url: address("TRANSLATION_URL", translationUrl),
          key: setting("TRANSLATION_KEY", ""),
        }
      : undefined,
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
      supportWidget: {
        scriptUrl: setting("SUPPORT_SCRIPT_URL", ""),
        logoUrl: setting("SUPPORT_LOGO_URL", ""),
        integrity: setting("SUPPORT_SCRIPT_INTEGRITY", ""),
      },
      mixpanelToken: setting("ANALYTICS_TOKEN", ""),
    },
  };
}
