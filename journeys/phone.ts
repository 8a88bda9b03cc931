import type { Page } from "@playwright/test";
import type { NativeShell } from "../client/common/phone/plugins";
import { pdfWith } from "../service/testing/documents";

/**
 * Stands in for the phone application's native shell. Its in-app browser is a real second page; the pages that
 * load there are reported to the application as the plugin would.
 */
export async function inPhoneShell(
  page: Page,
  { platform = "android", connection = "wifi" as "wifi" | "none" } = {},
) {
  await page.exposeFunction("openSecondPage", async (url: string) => {
    const second = await page.context().newPage();
    second.on("request", (request) => {
      if (!request.isNavigationRequest()) return;
      const report = (loaded: string) =>
        window.dispatchEvent(new CustomEvent("second-page", { detail: loaded }));
      // The application may have left its page by now.
      page.evaluate(report, request.url()).catch(() => {});
    });
    page.once("close", () => second.close());
    await second.goto(url).catch(() => {});
  });
  await page.exposeFunction("closeSecondPage", async () => {
    const second = page.context().pages().at(-1);
    // Chromium does not always close a page that is on its way to another address.
    await second?.waitForURL("**/index?*");
    await second?.close();
  });
  await page.addInitScript(
    ([platform, connectionType, documentData]) => {
      const shell = window as unknown as Record<string, unknown> & {
        Capacitor: NativeShell;
        openSecondPage(url: string): Promise<void>;
        closeSecondPage(): Promise<void>;
      };
      /** What the phone holds; journeys read and change it as `phoneFiles`. */
      const files = {
        picture: "R0lGODlhAQABAIAAAMw1AAAAACH5BAAAAAAALAAAAAABAAEAAAICRAEAOw==",
        document: {
          name: "note.pdf",
          size: atob(documentData).length,
          mimeType: "application/pdf",
          data: documentData,
        },
        mayStore: false,
        saved: [] as unknown[],
      };
      shell.phoneFiles = files;
      const listeners: Record<string, (value?: unknown) => void> = {};
      const addListener = async (event: string, listener: (value: never) => void) => {
        listeners[event] = listener as (value?: unknown) => void;
        return { remove: async () => {} };
      };
      window.addEventListener("second-page", (event) =>
        listeners.browserPageNavigationCompleted?.({ url: (event as CustomEvent).detail }),
      );
      window.addEventListener("second-page-dismissed", () => listeners.browserClosed?.());
      const unmeasured = { altitude: null, altitudeAccuracy: null, speed: null, course: null };
      const headings = { heading: null, magneticHeading: null, trueHeading: null, headingAccuracy: null };
      const coords = { latitude: 59.9, longitude: 10.7, accuracy: 20, ...unmeasured, ...headings };
      shell.Capacitor = {
        isNativePlatform: () => true,
        getPlatform: () => platform,
        Plugins: {
          Network: {
            getStatus: async () => ({ connected: connectionType !== "none", connectionType }),
            addListener,
          },
          Geolocation: { getCurrentPosition: async () => ({ timestamp: Date.now(), coords }) },
          InAppBrowser: {
            openInWebView: ({ url }: { url: string }) => shell.openSecondPage(url),
            close: () => shell.closeSecondPage(),
            removeAllListeners: async () => {},
            addListener,
          },
          PushNotifications: {
            requestPermissions: async () => ({ receive: "granted" }),
            register: async () => listeners.registration?.({ value: "token-of-this-phone" }),
            addListener,
          },
          Camera: { getPhoto: async () => ({ base64String: files.picture, format: "gif", saved: false }) },
          FilePicker: { pickFiles: async () => ({ files: [files.document] }) },
          Filesystem: {
            checkPermissions: async () => ({ publicStorage: files.mayStore ? "granted" : "prompt" }),
            requestPermissions: async () => {
              files.mayStore = true;
              return { publicStorage: "granted" };
            },
            writeFile: async (file) => {
              files.saved.push(file);
              return { uri: `file:///${file.path}` };
            },
          },
        },
      };
    },
    [platform, connection, pdfWith().toString("base64")] as const,
  );
}
