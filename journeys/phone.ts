import type { BrowserContext, Page } from "@playwright/test";
import type { NativeShell } from "../client/common/phone/plugins";
import { pdfWith } from "../service/testing/documents";
import { password } from "./people";

interface Options {
  platform?: "android" | "ios";
  connection?: "wifi" | "none";
  /** Registered for the makers' pushes. */
  hasPushes?: boolean;
}

/** Reports what happens in the window over the application the way the plugin does: the first page without its address. */
function follow(second: Page, report: (event: string, url?: string) => void) {
  let isFirst = true;
  second.on("load", () => {
    if (isFirst) report("browserPageLoaded");
    else report("browserPageNavigationCompleted", second.url());
    isFirst = false;
  });
  second.once("close", () => report("browserClosed"));
}

/** The window over the application: on Android a process of its own, which shares no cookies and no store with it. */
async function offerWindow(page: Page): Promise<BrowserContext> {
  const browser = page.context().browser();
  if (!browser) throw new Error("The page has no browser.");
  const windows = await browser.newContext();
  page.once("close", () => void windows.close().catch(() => {}));
  const report = (event: string, url?: string) =>
    // The application may have left its page by now.
    page.evaluate((detail) => void dispatchEvent(new CustomEvent("window-event", { detail })), {
      event,
      url,
    });
  await page.exposeFunction("openWindow", async (url: string) => {
    for (const earlier of windows.pages()) await earlier.close();
    const second = await windows.newPage();
    follow(second, (event, address) => void report(event, address).catch(() => {}));
    // The plugin answers when the window is there, not when its page is.
    void second.goto(url).catch(() => {});
  });
  await page.exposeFunction("closeWindow", async () => {
    const [open] = windows.pages();
    await open?.close();
    return Boolean(open);
  });
  return windows;
}

/**
 * Stands in for the phone application's native shell, and answers as the sources of its plugins do. Gives the
 * windows that open over the application.
 */
export async function inPhoneShell(page: Page, options: Options = {}): Promise<BrowserContext> {
  const windows = await offerWindow(page);
  const { platform = "android", connection = "wifi", hasPushes = false } = options;
  await page.addInitScript(
    ({ platform, connectionType, hasPushes, documentData }) => {
      const shell = window as unknown as Record<string, unknown> & {
        Capacitor: NativeShell;
        openWindow(url: string): Promise<void>;
        closeWindow(): Promise<boolean>;
      };
      /** What the phone holds; journeys read and change it as `phoneFiles`. */
      const files = {
        picture: "R0lGODlhAQABAIAAAMw1AAAAACH5BAAAAAAALAAAAAABAAEAAAICRAEAOw==" as string | undefined,
        document: {
          name: "note.pdf",
          size: atob(documentData).length,
          mimeType: "application/pdf",
          data: documentData,
        } as { name: string; size: number; mimeType: string; data: string } | undefined,
        mayStore: false,
        saved: {} as Record<string, string>,
        isPutAway: false,
      };
      shell.phoneFiles = files;

      const listeners: { plugin: string; event: string; run(value?: unknown): void }[] = [];
      const emit = (event: string, value?: unknown) => {
        const told = listeners.filter((listener) => listener.event === event);
        for (const listener of told) listener.run(value);
        return told.length > 0;
      };
      const listensTo = (plugin: string) => ({
        addListener(event: string, run: (value: never) => void) {
          const listener = { plugin, event, run: run as (value?: unknown) => void };
          listeners.push(listener);
          return { remove: async () => void listeners.splice(listeners.indexOf(listener), 1) } as never;
        },
        async removeAllListeners() {
          for (const listener of listeners.filter((one) => one.plugin === plugin))
            listeners.splice(listeners.indexOf(listener), 1);
        },
      });
      const refuse = (message: string): never => {
        throw Object.assign(new Error(message), { code: "OS-PLUG-0000" });
      };
      addEventListener("window-event", (happened) => {
        const { event, url } = (happened as CustomEvent<{ event: string; url?: string }>).detail;
        emit(event, url === undefined ? null : { url });
      });
      addEventListener("back-button", () => {
        // Where nobody listens, the plugin goes back by itself, and never leaves the application.
        if (!emit("backButton", { canGoBack: history.length > 1 })) history.back();
      });

      const unmeasured = { altitude: null, altitudeAccuracy: null, speed: null, course: null };
      const headings = { heading: null, magneticHeading: null, trueHeading: null, headingAccuracy: null };
      const coords = { latitude: 59.9, longitude: 10.7, accuracy: 20, ...unmeasured, ...headings };
      const isIos = platform === "ios";
      let isComingUp = false;
      const storage = () => ({ publicStorage: files.mayStore || isIos ? "granted" : "prompt" }) as const;
      shell.Capacitor = {
        isNativePlatform: () => true,
        getPlatform: () => platform,
        Plugins: {
          App: {
            ...listensTo("App"),
            minimizeApp: async () => {
              files.isPutAway = true;
            },
          },
          Network: {
            ...listensTo("Network"),
            getStatus: async () => ({ connected: connectionType !== "none", connectionType }),
          },
          Geolocation: { getCurrentPosition: async () => ({ timestamp: Date.now(), coords }) },
          InAppBrowser: {
            ...listensTo("InAppBrowser"),
            openInWebView: async ({ url }: { url: string }) => {
              if (!/^https?:\/\//.test(url))
                refuse("The URL provided must begin with either http:// or https://.");
              isComingUp = isIos;
              await shell.openWindow(url);
              // An iPhone moves the window up, and its page loads meanwhile.
              if (isIos) await new Promise((resolve) => setTimeout(resolve, 1000));
              isComingUp = false;
            },
            close: async () => {
              if (isComingUp || !(await shell.closeWindow())) refuse("There's no browser view to close.");
            },
          },
          ...(hasPushes && {
            PushNotifications: {
              ...listensTo("PushNotifications"),
              requestPermissions: async () => ({ receive: "granted" }),
              register: async () =>
                void setTimeout(emit, 0, "registration", { value: "token-of-this-phone" }),
            },
          }),
          Camera: {
            getPhoto: async () =>
              files.picture
                ? { base64String: files.picture, format: "jpeg", saved: true }
                : refuse("User cancelled photos app"),
          },
          FilePicker: {
            pickFiles: async () =>
              files.document ? { files: [files.document] } : refuse("pickFiles canceled."),
          },
          Filesystem: {
            checkPermissions: async () => storage(),
            requestPermissions: async () => {
              files.mayStore = true;
              return storage();
            },
            writeFile: async ({ path, data, directory }) => {
              if (directory !== "DOCUMENTS" && !isIos)
                refuse("'writeFile' failed with: EACCES (Permission denied)");
              if (storage().publicStorage !== "granted")
                refuse("Unable to do file operation, user denied permission.");
              files.saved[path] = String(data);
              return { uri: `file:///${path}` };
            },
          },
        },
      };
    },
    { platform, connectionType: connection, hasPushes, documentData: pdfWith().toString("base64") },
  );
  return windows;
}

/** Android's own Back button. */
export const pressBack = (page: Page) => page.evaluate(() => void dispatchEvent(new Event("back-button")));

interface Application {
  application: Page;
  windows: BrowserContext;
}

/** Signs in on the application's entry page, and gives the window in which the identity server asked. */
export async function signInOnPhone({ application, windows }: Application, name: string): Promise<Page> {
  const opened = windows.waitForEvent("page");
  await application.locator("#txtLoginName").fill(name);
  await application.locator("[data-button-name=indexPageloginButton]").click();
  const window = await opened;
  await window.locator("#password").fill(password);
  await window.locator("button[type=submit]").click();
  await application.waitForURL(/pages\/(?!landing)/);
  return window;
}
