import { spawnSync } from "node:child_process";
import { copyFileSync, existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { parseArgs } from "node:util";
import { adaptAndroid } from "./android";
import { adaptIos } from "./ios";
import { offlinePage } from "./offline";

const usage = `npm run phone -- https://concerns.example.org/ [--id org.example.concerns] [--name Concerns]
  [--google-services google-services.json] [--folder phone]`;

/** Its makers support their program from this version on. */
const leastNode = 22;

interface Settings {
  folder: string;
  server: string;
  id: string;
  name: string;
  /** The maker's file of an Android application that is registered for its pushes. */
  googleServices?: string;
}

function readSettings(): Settings {
  const { values, positionals } = parseArgs({
    allowPositionals: true,
    options: {
      id: { type: "string", default: "org.example.concerns" },
      name: { type: "string", default: "Concerns" },
      folder: { type: "string", default: import.meta.dirname },
      "google-services": { type: "string" },
    },
  });
  const [address = ""] = positionals;
  if (/^http:/i.test(address))
    throw new Error("Phones refuse plain HTTP. The address must begin with https://");
  if (!URL.canParse(address) || new URL(address).protocol !== "https:") throw new Error(usage);
  const server = new URL(address).href.replace(/\/?$/, "/");
  return { ...values, folder: resolve(values.folder), server, googleServices: values["google-services"] };
}

function run(folder: string, command: string, ...args: string[]) {
  const options = { cwd: folder, stdio: "inherit", shell: process.platform === "win32" } as const;
  const { status } = spawnSync(command, args, options);
  if (status !== 0) throw new Error(`${command} ${args.join(" ")} failed.`);
}

function capacitor(folder: string, ...args: string[]) {
  const program = "node_modules/@capacitor/cli/bin/capacitor";
  const isSupported = Number.parseInt(process.versions.node, 10) >= leastNode;
  if (isSupported) run(folder, process.execPath, program, ...args);
  else run(folder, "npx", "-y", "node@24", program, ...args);
}

/** Without the maker's file the plugin for its pushes ends an Android application. */
function config({ folder, server, id, name, googleServices }: Settings) {
  const { dependencies } = JSON.parse(readFileSync(join(folder, "package.json"), "utf8"));
  const pushes = "@capacitor/push-notifications";
  const { origin, pathname } = new URL(server);
  const withoutPushes = Object.keys(dependencies).filter((plugin) => plugin !== pushes);
  return {
    appId: id,
    appName: name,
    webDir: "www",
    // As in the phone's browser, for people who see little.
    zoomEnabled: true,
    // Android knows the pages that may use its plugins by their origin alone.
    server: { url: origin, appStartPath: pathname, errorPath: "index.html" },
    android: { includePlugins: googleServices ? [...withoutPushes, pushes] : withoutPushes },
    ios: { includePlugins: withoutPushes },
    // Light signs on the dark strip that the pages keep free for them.
    plugins: { SystemBars: { style: "DARK", initialViewportFitValueHint: "cover" } },
  };
}

/** Makes the two projects, or brings the settings of existing ones up to date. */
function make(settings: Settings) {
  const { folder, server, googleServices } = settings;
  mkdirSync(join(folder, "www"), { recursive: true });
  if (folder !== import.meta.dirname)
    for (const file of ["package.json", "package-lock.json"])
      copyFileSync(join(import.meta.dirname, file), join(folder, file));
  writeFileSync(join(folder, "www/index.html"), offlinePage(settings));
  writeFileSync(join(folder, "capacitor.config.json"), JSON.stringify(config(settings), null, 2));
  run(folder, "npm", "ci", "--no-audit", "--no-fund");
  for (const platform of ["android", "ios"])
    capacitor(folder, existsSync(join(folder, platform)) ? "sync" : "add", platform);
  adaptAndroid(join(folder, "android"));
  adaptIos(join(folder, "ios/App"), new URL(server).hostname);
  if (googleServices) copyFileSync(googleServices, join(folder, "android/app/google-services.json"));
}

try {
  make(readSettings());
} catch (error) {
  console.error((error as Error).message);
  process.exitCode = 1;
}
