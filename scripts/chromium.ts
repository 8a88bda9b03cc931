/*
 * Finds the Chromium that drives the browser tests and the help pictures. A setting comes first,
 * then the PATH, and as root on a system with apt-get it installs the browser and searches the
 * PATH again. If nothing turns up it throws.
 */
import { execFileSync, spawnSync } from "node:child_process";
import { accessSync, constants } from "node:fs";
import { delimiter, join } from "node:path";

const names = ["chromium", "chromium-browser", "google-chrome", "google-chrome-stable", "chrome"];

function onPath(): string | undefined {
  const folders = (process.env.PATH ?? "").split(delimiter);
  // Folders go before names: an earlier folder wins whichever of the names it holds.
  return folders
    .flatMap((folder) => names.map((name) => join(folder, name)))
    .find((file) => {
      try {
        // Throws for a file that is absent or may not be run; both mean to look further.
        accessSync(file, constants.X_OK);
        return true;
      } catch {
        return false;
      }
    });
}

/** The browser for the journeys: by the setting CHROMIUM, on the PATH, or from Debian's packages where this may install. */
export function findChromium(): string {
  const found = process.env.CHROMIUM || onPath();
  if (found) return found;
  // Windows has no getuid, so the result there is undefined and nothing is installed.
  const mayInstall = process.getuid?.() === 0 && spawnSync("apt-get", ["--version"]).status === 0;
  if (mayInstall) {
    console.log("Installing Debian's Chromium ...");
    execFileSync("apt-get", ["update", "-qq"], { stdio: "inherit" });
    const packages = ["chromium", "fonts-liberation", "fonts-noto-cjk"];
    execFileSync("apt-get", ["install", "-y", "-qq", "--no-install-recommends", ...packages], {
      stdio: ["ignore", "ignore", "inherit"],
    });
    const installed = onPath();
    if (installed) return installed;
  }
  throw new Error(
    "The browser tests need Chromium: install it (Debian: apt-get install chromium) or name it in CHROMIUM.",
  );
}
