import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";

const permission = (name: string, upTo = "") =>
  `<uses-permission android:name="android.permission.${name}"${upTo && ` android:maxSdkVersion="${upTo}"`} />`;
const optional = (feature: string) =>
  `<uses-feature android:name="android.hardware.${feature}" android:required="false" />`;

/** What the plugins need besides the network. Older phones ask for the storage, newer ones do not. */
const needs = [
  permission("ACCESS_COARSE_LOCATION"),
  permission("ACCESS_FINE_LOCATION"),
  permission("CAMERA"),
  permission("READ_EXTERNAL_STORAGE", "32"),
  permission("WRITE_EXTERNAL_STORAGE", "29"),
  optional("camera"),
  optional("location.gps"),
];

function change(path: string, adapt: (content: string) => string) {
  writeFileSync(path, adapt(readFileSync(path, "utf8")));
}

function adaptManifest(manifest: string): string {
  const missing = needs.filter((line) => !manifest.includes(line));
  return (
    manifest
      // What somebody is writing about is nobody's business in a cloud.
      .replace('android:allowBackup="true"', 'android:allowBackup="false"')
      .replace(
        /<application(?![^>]*requestLegacyExternalStorage)/,
        '$&\n        android:requestLegacyExternalStorage="true"',
      )
      .replace("</manifest>", `${missing.map((line) => `    ${line}\n`).join("")}</manifest>`)
  );
}

export function adaptAndroid(project: string) {
  change(join(project, "app/src/main/AndroidManifest.xml"), adaptManifest);
  // The window for the sign-in needs Android 8.
  change(join(project, "variables.gradle"), (versions) =>
    versions.replace(/minSdkVersion = \d+/, "minSdkVersion = 26"),
  );
}
