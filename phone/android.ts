import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";

const permission = (name: string, upTo = "") =>
  `<uses-permission android:name="android.permission.${name}"${upTo && ` android:maxSdkVersion="${upTo}"`} />`;
const optional = (feature: string) =>
  `<uses-feature android:name="android.hardware.${feature}" android:required="false" />`;

/** Libraries ask for it, and nothing here records a sound. */
const unwanted = (name: string) =>
  `<uses-permission android:name="android.permission.${name}" tools:node="remove" />`;

/** What the plugins need besides the network. Older phones ask for the storage, newer ones do not. */
const needs = [
  permission("ACCESS_COARSE_LOCATION"),
  permission("ACCESS_FINE_LOCATION"),
  permission("CAMERA"),
  permission("READ_EXTERNAL_STORAGE", "32"),
  permission("WRITE_EXTERNAL_STORAGE", "29"),
  optional("camera"),
  optional("location.gps"),
  unwanted("RECORD_AUDIO"),
  unwanted("MODIFY_AUDIO_SETTINGS"),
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
      .replace(/<manifest(?![^>]*xmlns:tools)/, '$& xmlns:tools="http://schemas.android.com/tools"')
      .replace(
        /<application(?![^>]*requestLegacyExternalStorage)/,
        '$&\n        android:requestLegacyExternalStorage="true"',
      )
      .replace("</manifest>", `${missing.map((line) => `    ${line}\n`).join("")}</manifest>`)
  );
}

/** Up to Android 9 the clock stands on the window itself, in the light signs that go with the pages' dark strip. */
const adaptStyles = (styles: string) =>
  styles.includes("android:windowBackground")
    ? styles
    : styles.replace(
        /<style name="AppTheme.NoActionBar"[^>]*>/,
        '$&\n        <item name="android:windowBackground">#0f3d4c</item>',
      );

export function adaptAndroid(project: string) {
  change(join(project, "app/src/main/AndroidManifest.xml"), adaptManifest);
  change(join(project, "app/src/main/res/values/styles.xml"), adaptStyles);
  // The window for the sign-in needs Android 8.
  change(join(project, "variables.gradle"), (versions) =>
    versions.replace(/minSdkVersion = \d+/, "minSdkVersion = 26"),
  );
}
