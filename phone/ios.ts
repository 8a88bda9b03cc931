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

/** An iPhone starts with the page of its own, which leads on to the server. */
function startWithOwnPage(path: string, host: string) {
  const config = JSON.parse(readFileSync(path, "utf8"));
  writeFileSync(path, JSON.stringify({ ...config, server: { allowNavigation: [host] } }, null, 2));
}

/**
 * Shows that page also when another cannot be reached. As `errorPath` it would come up in place of every page that is left
 * while it loads, too, as by a second tap on a link.
 */
const pageView = `
class PageViewController: CAPBridgeViewController, WKNavigationDelegate {
    private var handler: WKNavigationDelegate?

    override func capacitorDidLoad() {
        handler = webView?.navigationDelegate
        webView?.navigationDelegate = self
    }

    func webView(_ view: WKWebView, didFailProvisionalNavigation navigation: WKNavigation!, withError error: Error) {
        let failure = error as NSError
        guard failure.domain == NSURLErrorDomain, failure.code != NSURLErrorCancelled else { return }
        guard let start = bridge?.config.appStartServerURL else { return }
        view.load(URLRequest(url: start))
    }

    // Everything else is Capacitor's own.
    override func responds(to selector: Selector!) -> Bool {
        return super.responds(to: selector) || handler?.responds(to: selector) == true
    }

    override func forwardingTarget(for selector: Selector!) -> Any? {
        return handler
    }
}
`;

function addPageView(path: string) {
  const scene = readFileSync(path, "utf8");
  if (scene.includes("PageViewController")) return;
  const adapted = scene
    .replace("= CAPBridgeViewController()", "= PageViewController()")
    .replace("import Capacitor\n", "import Capacitor\nimport WebKit\n");
  writeFileSync(path, adapted + pageView);
}

/** The first version whose web view can show the pages. */
function setLeastVersion(path: string) {
  const project = readFileSync(path, "utf8");
  writeFileSync(
    path,
    project.replace(/IPHONEOS_DEPLOYMENT_TARGET = 15\.\d/g, "IPHONEOS_DEPLOYMENT_TARGET = 16.4"),
  );
}

export function adaptIos(project: string, host: string) {
  startWithOwnPage(join(project, "App/capacitor.config.json"), host);
  adaptInfo(join(project, "App/Info.plist"));
  writeFileSync(join(project, "App/PrivacyInfo.xcprivacy"), privacy);
  const xcode = join(project, "App.xcodeproj/project.pbxproj");
  addResource(xcode, "PrivacyInfo.xcprivacy");
  setLeastVersion(xcode);
  addPageView(join(project, "App/SceneDelegate.swift"));
}
