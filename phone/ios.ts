import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";

const position = "Your position goes with a report, so that the place can be found.";

/** An iPhone ends an application that asks for something without saying why. */
const texts = {
  NSCameraUsageDescription: "Take a picture of what you report.",
  NSPhotoLibraryUsageDescription: "Choose a picture of what you report.",
  NSPhotoLibraryAddUsageDescription: "Pictures that you take for a report are kept with your others.",
  NSLocationWhenInUseUsageDescription: position,
  NSLocationAlwaysAndWhenInUseUsageDescription: position,
};
/** Both show the downloads in the phone's own app for files. */
const switches = ["UIFileSharingEnabled", "LSSupportsOpeningDocumentsInPlace"];

function adaptInfo(path: string) {
  const info = readFileSync(path, "utf8");
  const entries = [
    ...Object.entries(texts).map(([key, text]) => [key, `<string>${text}</string>`]),
    ...switches.map((key) => [key, "<true/>"]),
  ].filter(([key]) => !info.includes(`<key>${key}</key>`));
  const lines = entries.map(([key, value]) => `\t<key>${key}</key>\n\t${value}\n`).join("");
  writeFileSync(
    path,
    info.replace(/<\/dict>\s*<\/plist>\s*$/, (end) => lines + end),
  );
}

/** The store asks why the file plugin reads the times of files. */
const privacy = `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist PUBLIC "-//Apple//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
<plist version="1.0">
<dict>
	<key>NSPrivacyAccessedAPITypes</key>
	<array>
		<dict>
			<key>NSPrivacyAccessedAPIType</key>
			<string>NSPrivacyAccessedAPICategoryFileTimestamp</string>
			<key>NSPrivacyAccessedAPITypeReasons</key>
			<array>
				<string>C617.1</string>
			</array>
		</dict>
	</array>
</dict>
</plist>
`;

/** Adds a file to the application: its four entries are those of config.xml under ids of their own. */
function addResource(path: string, name: string) {
  const project = readFileSync(path, "utf8");
  if (project.includes(name)) return;
  const adapted = project.replace(
    /^.*\bconfig\.xml\b.*\n/gm,
    (line) => line + line.replaceAll("config.xml", name).replaceAll("2FAD976", "2FAD97A"),
  );
  writeFileSync(path, adapted);
}

/**
 * An iPhone starts with the page of its own, which leads on to the server. As `errorPath` it would also come up in place
 * of every page that is left while it loads, as by a second tap on a link.
 */
function startWithOwnPage(path: string, host: string) {
  const config = JSON.parse(readFileSync(path, "utf8"));
  writeFileSync(path, JSON.stringify({ ...config, server: { allowNavigation: [host] } }, null, 2));
}

export function adaptIos(project: string, host: string) {
  startWithOwnPage(join(project, "App/capacitor.config.json"), host);
  adaptInfo(join(project, "App/Info.plist"));
  writeFileSync(join(project, "App/PrivacyInfo.xcprivacy"), privacy);
  addResource(join(project, "App.xcodeproj/project.pbxproj"), "PrivacyInfo.xcprivacy");
}
