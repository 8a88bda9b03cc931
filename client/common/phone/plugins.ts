import type { AppPlugin, RestoredListenerEvent } from "@capacitor/app";
import type { CameraPlugin, ImageOptions } from "@capacitor/camera";
import type { FilesystemPlugin, WriteFileOptions } from "@capacitor/filesystem";
import type { GeolocationPlugin } from "@capacitor/geolocation";
import type { InAppBrowserPlugin, WebViewOptions } from "@capacitor/inappbrowser";
import type { NetworkPlugin } from "@capacitor/network";
import type { PushNotificationsPlugin } from "@capacitor/push-notifications";
import type { FilePickerPlugin } from "@capawesome/capacitor-file-picker";
import { text } from "../texts/labels";
import type { Phone } from "./index";

/** Takes the values of text enums: importing the enums would add the plugins' code to every page. */
type PlainTexts<T> = {
  [K in keyof T]: Exclude<T[K], undefined> extends string ? `${Exclude<T[K], undefined>}` : T[K];
};

type Listener<T = unknown> = (event: T) => void;

/** The plugins as the application's native shell hands them to its pages. */
interface Plugins {
  App: Pick<AppPlugin, "minimizeApp"> & {
    addListener(name: "backButton", listener: Listener): unknown;
    addListener(name: "appRestoredResult", listener: Listener<RestoredListenerEvent>): unknown;
  };
  Network: Pick<NetworkPlugin, "getStatus" | "addListener">;
  Geolocation: Pick<GeolocationPlugin, "getCurrentPosition">;
  InAppBrowser: Pick<InAppBrowserPlugin, "openInWebView" | "close" | "removeAllListeners" | "addListener">;
  /** Only an application that is registered for the makers' pushes has it: on another, it ends the application. */
  PushNotifications?: Pick<PushNotificationsPlugin, "requestPermissions" | "register" | "addListener">;
  Camera: { getPhoto(options: PlainTexts<ImageOptions>): ReturnType<CameraPlugin["getPhoto"]> };
  FilePicker: Pick<FilePickerPlugin, "pickFiles">;
  Filesystem: Pick<FilesystemPlugin, "checkPermissions" | "requestPermissions"> & {
    writeFile(options: PlainTexts<WriteFileOptions>): ReturnType<FilesystemPlugin["writeFile"]>;
  };
}

export interface NativeShell {
  isNativePlatform(): boolean;
  getPlatform(): string;
  Plugins: Plugins;
}

/**
 * The plugin's defaults, but one can zoom in, sees no address line, and keeps the cookies: on Android 8 the window
 * shares them with the application. An iPhone opens no window when one option is missing.
 */
export const webViewOptions = (): WebViewOptions => ({
  showURL: false,
  showToolbar: true,
  clearCache: false,
  clearSessionCache: false,
  mediaPlaybackRequiresUserAction: false,
  closeButtonText: text("default_close", "Close"),
  toolbarPosition: 0,
  showNavigationButtons: true,
  leftToRight: false,
  customWebViewUserAgent: null,
  android: { allowZoom: true, hardwareBack: true, pauseMedia: true, isIsolated: true },
  iOS: {
    allowOverScroll: true,
    enableViewportScale: false,
    allowInLineMediaPlayback: false,
    surpressIncrementalRendering: false,
    viewStyle: 2,
    animationEffect: 2,
    allowsBackForwardNavigationGestures: true,
  },
});

type Pushes = NonNullable<Plugins["PushNotifications"]>;

const pushesBy = (plugin: Pushes): Pick<Phone, "registerPush" | "onPush"> => ({
  async registerPush(onToken) {
    const { receive } = await plugin.requestPermissions();
    if (receive !== "granted") return;
    plugin.addListener("registration", ({ value }) => onToken(value));
    const failed = new Promise<never>((_, reject) =>
      plugin.addListener("registrationError", ({ error }) => reject(error)),
    );
    await Promise.race([plugin.register(), failed]);
  },
  onPush(show) {
    plugin.addListener("pushNotificationReceived", ({ title, body, data }) =>
      show({
        alert: body ?? title,
        sound: data?.sound,
        badge: data?.badge ? Number(data.badge) : undefined,
      }),
    );
  },
});

/** The plugins refuse with an error when somebody goes back without a choice. */
const unlessCancelled = (error: { message?: string }) => {
  if (!/cancell?ed/i.test(String(error?.message))) throw error;
  return undefined;
};

let lastNamed = 0;

/** With the time, to the second: the phone would write over an earlier file of the same name. */
function uniqueName(name: string): string {
  lastNamed = Math.max(Date.now(), lastNamed + 1000);
  const time = new Date(lastNamed).toLocaleString("sv-SE").replaceAll(":", ".");
  const [, stem, ending = ""] = /^(.+?)(\.\w+)?$/s.exec(name) ?? [];
  // Phones allow none of these signs in a name.
  return `${stem} ${time}${ending}`.replace(/[\\/:*?"<>|\p{Cc}]/gu, "_");
}

const filesBy = ({ App, Camera, FilePicker, Filesystem }: Plugins, isIos: boolean) =>
  ({
    async takePicture(source, inGallery = true) {
      const photo: Parameters<typeof Camera.getPhoto>[0] = {
        quality: 40,
        allowEditing: false,
        saveToGallery: inGallery,
        resultType: "base64",
        source: source === "camera" ? "CAMERA" : "PHOTOS",
      };
      return (await Camera.getPhoto(photo).catch(unlessCancelled))?.base64String;
    },
    onLatePicture(take) {
      App.addListener("appRestoredResult", ({ pluginId, data }) => {
        if (pluginId === "Camera" && data?.base64String) take(data.base64String);
      });
    },
    async pickFile() {
      const picked = await FilePicker.pickFiles({ limit: 1, readData: true }).catch(unlessCancelled);
      const file = picked?.files[0];
      return file?.data && `data:${file.mimeType};base64,${file.data}`;
    },
    async saveFile(name, data) {
      if (!isIos && (await Filesystem.checkPermissions()).publicStorage !== "granted") {
        const { publicStorage } = await Filesystem.requestPermissions();
        if (publicStorage !== "granted") console.warn("storage permission is not turned on");
        return undefined;
      }
      // Android lets an application write into no other folder that people see.
      const path = isIos ? `downloads/${uniqueName(name)}` : uniqueName(name);
      await Filesystem.writeFile({ path, data, directory: "DOCUMENTS", recursive: true });
      return isIos ? path : `Documents/${path}`;
    },
  }) satisfies Partial<Phone>;

export function phoneOf({ Plugins, getPlatform }: NativeShell): Partial<Phone> {
  const { App, Network, Geolocation, InAppBrowser, PushNotifications } = Plugins;
  const isIos = getPlatform() === "ios";
  // Cache the connection state: pages read it synchronously.
  let connectionType = "unknown";
  const follow = (status: { connectionType: string }) => {
    connectionType = status.connectionType;
  };
  Network.getStatus().then(follow, console.log);
  Network.addListener("networkStatusChange", follow);
  return {
    platform: isIos ? "ios" : "android",
    connectionType: () => connectionType,
    position: async () => (await Geolocation.getCurrentPosition()).coords,
    openBrowser(url, onLoaded, onDismiss) {
      const open = async () => {
        // Those of an earlier window, which somebody has closed, would answer for this one too.
        await InAppBrowser.removeAllListeners();
        if (onDismiss) await InAppBrowser.addListener("browserClosed", onDismiss);
        if (onLoaded)
          await InAppBrowser.addListener(
            "browserPageNavigationCompleted",
            (page) => page.url && onLoaded(page.url),
          );
        await InAppBrowser.openInWebView({ url, options: webViewOptions() });
      };
      const opened = open().catch(console.log);
      return {
        async close() {
          InAppBrowser.removeAllListeners();
          // An iPhone closes no window that is still coming up.
          await opened;
          await InAppBrowser.close().catch(console.log);
        },
      };
    },
    onBackButton: (listener) =>
      void App.addListener("backButton", () => listener(() => void App.minimizeApp())),
    ...(PushNotifications && pushesBy(PushNotifications)),
    ...filesBy(Plugins, isIos),
  };
}
