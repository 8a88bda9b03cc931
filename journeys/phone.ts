import type { BrowserContext, Page } from "@playwright/test";
import type { NativeShell } from "../client/common/phone/plugins";
import { password } from "./people";
import { type ShellOptions, shellScript } from "./phone-shell";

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
    // Chromium closes no page that is on its way to another one: the entry page loads a second time there.
    await open?.waitForURL(/&again=1/, { timeout: 5000 }).catch(() => {});
    await open?.close();
    return Boolean(open);
  });
  return windows;
}

interface Options extends ShellOptions {
  /** Taken while Android had ended the application behind its camera. Its first listener gets it. */
  latePicture?: string;
}

/** Gives the page the phone application's plugins, and returns the windows that open over the application. */
export async function inPhoneShell(
  page: Page,
  { latePicture, ...options }: Options = {},
): Promise<BrowserContext> {
  const windows = await offerWindow(page);
  await page.exposeFunction("takeLatePicture", () => {
    const taken = latePicture;
    latePicture = undefined;
    return taken;
  });
  await page.addInitScript({ content: shellScript(options) });
  // Who has signed in on this page before it became the application is signed in there.
  await page.addInitScript(() => {
    if (window !== top || !location.protocol.startsWith("http")) return;
    for (const [name, value] of Object.entries({ ...sessionStorage }))
      localStorage.setItem(`tab ${name}`, value);
    sessionStorage.clear();
  });
  return windows;
}

/** Android's own Back button. */
export const pressBack = (page: Page) => page.evaluate(() => void dispatchEvent(new Event("back-button")));

/** Takes a photo that does not come before the application ends. */
export async function openCamera(page: Page) {
  await page.evaluate(() => {
    const { Camera } = (window.Capacitor as NativeShell).Plugins;
    Camera.getPhoto = () => new Promise(() => {});
  });
  await page.getByRole("button", { name: "Take Photo" }).click();
}

/** The person has not let the application use the camera. The next photo is allowed again. */
export const denyCamera = (page: Page) =>
  page.evaluate(() => {
    const { Camera } = (window.Capacitor as NativeShell).Plugins;
    const { getPhoto } = Camera;
    Camera.getPhoto = async () => {
      Camera.getPhoto = getPhoto;
      throw new Error("User denied access to camera");
    };
  });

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
