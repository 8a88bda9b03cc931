/*
 * Runs the real command in a temporary folder and checks the files it leaves, so npm has to
 * install packages and Capacitor has to build both projects. The first run creates the projects,
 * and the second, in the same folder, updates them with a registration for pushes. The manifest
 * and scene read after the first run are the measure for the second, so the order of the steps
 * matters. A separate, quick test compares the two package lists.
 */
import { spawnSync } from "node:child_process";
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import own from "./package.json";

test("one command makes both projects with all that phones demand, and brings them up to date", () => {
  const folder = mkdtempSync(join(tmpdir(), "phone-"));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const read = (path: string) => readFileSync(join(folder, path), "utf8");
  // The command reports a failure through its exit code, so its output serves as the message of
  // the failed check.
  const make = (...options: string[]) => {
    const args = ["run", "phone", "--", "https://concerns.example.org", "--folder", folder, ...options];
    const { status, stdout, stderr } = spawnSync("npm", args, { encoding: "utf8" });
    expect(status, stdout + stderr).toBe(0);
  };
  // Reads anew on each call, because the second run rewrites both lists.
  const plugins = () => ({
    android: read("android/capacitor.settings.gradle"),
    ios: read("ios/App/CapApp-SPM/Package.swift"),
  });
  // The ampersand takes the name through the escaping in offlinePage, where it becomes &#38;.
  make("--name", "Speak & Ask");

  const manifest = read("android/app/src/main/AndroidManifest.xml");
  for (const permission of ["ACCESS_FINE_LOCATION", "CAMERA", "WRITE_EXTERNAL_STORAGE"])
    expect(manifest).toContain(`android.permission.${permission}"`);
  expect(manifest).toContain('android:allowBackup="false"');
  expect(manifest).toContain('xmlns:tools="http://schemas.android.com/tools"');
  expect(manifest).toContain('android.permission.RECORD_AUDIO" tools:node="remove"');
  expect(read("android/app/src/main/res/values/styles.xml")).toMatch(
    /name="AppTheme.NoActionBar"[^>]*>\s*<item name="android:windowBackground">#0f3d4c</,
  );
  expect(read("android/variables.gradle")).toContain("minSdkVersion = 26");
  const info = read("ios/App/App/Info.plist");
  for (const use of ["Camera", "PhotoLibrary", "PhotoLibraryAdd", "LocationWhenInUse"])
    expect(info).toMatch(new RegExp(`<key>NS${use}UsageDescription</key>\\s*<string>\\w`));
  expect(info).toMatch(/<key>UIFileSharingEnabled<\/key>\s*<true\/>/);
  const project = read("ios/App/App.xcodeproj/project.pbxproj");
  // Four lines are copied from those of config.xml, and two of them name the file twice: 2 + 2 + 1
  // + 1 = 6.
  expect(project.match(/PrivacyInfo/g)).toHaveLength(6);
  expect(new Set(project.match(/IPHONEOS_DEPLOYMENT_TARGET = [\d.]+/g))).toEqual(
    new Set(["IPHONEOS_DEPLOYMENT_TARGET = 16.4"]),
  );
  const scene = read("ios/App/App/SceneDelegate.swift");
  expect(scene).toContain("rootViewController = PageViewController()");
  expect(scene).toContain("import WebKit");
  // Android opens the server's address directly, while startWithOwnPage replaces the whole server
  // entry for iOS and leaves just the host.
  const shells = {
    "android/app/src/main/assets": {
      url: "https://concerns.example.org",
      appStartPath: "/",
      errorPath: "index.html",
    },
    "ios/App/App": { allowNavigation: ["concerns.example.org"] },
  };
  for (const [shell, server] of Object.entries(shells)) {
    const config = JSON.parse(read(`${shell}/capacitor.config.json`));
    expect([config.server, config.zoomEnabled]).toEqual([server, true]);
    expect(read(`${shell}/public/index.html`)).toContain("Es besteht keine Netzwerkverbindung.");
  }
  for (const project of Object.values(plugins())) {
    expect(project).toMatch(/capacitor.?app/i);
    expect(project).not.toMatch(/push/i);
  }

  const registration = join(folder, "registration.json");
  writeFileSync(registration, "{}");
  make("--google-services", registration);
  // Equal text shows that nothing was inserted a second time.
  expect(read("android/app/src/main/AndroidManifest.xml")).toBe(manifest);
  expect(read("ios/App/App/Info.plist").match(/NSCamera/g)).toHaveLength(1);
  expect(read("ios/App/App/SceneDelegate.swift")).toBe(scene);
  expect(read("android/app/google-services.json")).toBe("{}");
  expect(plugins().android).toMatch(/push/);
  // A registration adds the push plugin for Android alone.
  expect(plugins().ios).not.toMatch(/push/i);
}, 300_000);

test("the pages are written for the plugins that the application has", () => {
  const { devDependencies } = JSON.parse(readFileSync("package.json", "utf8"));
  const shared = Object.entries(own.dependencies).filter(([name]) => name in devDependencies);
  // Without shared names the comparison below would pass with nothing compared.
  expect(shared.length).toBeGreaterThan(5);
  expect(devDependencies).toMatchObject(Object.fromEntries(shared));
});
