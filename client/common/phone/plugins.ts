import type { CameraPlugin, ImageOptions } from "@capacitor/camera";
import type { FilesystemPlugin, WriteFileOptions } from "@capacitor/filesystem";
import type { GeolocationPlugin } from "@capacitor/geolocation";
import type { InAppBrowserPlugin, WebViewOptions } from "@capacitor/inappbrowser";
import type { NetworkPlugin } from "@capacitor/network";
import type { PushNotificationsPlugin } from "@capacitor/push-notifications";
import type { FilePickerPlugin } from "@capawesome/capacitor-file-picker";
import type { Phone } from "./index";

/** Takes the values of text enums: importing the enums would add the plugins' code to every page. */
type PlainTexts<T> = {
  [K in keyof T]: Exclude<T[K], undefined> extends string ? `${Exclude<T[K], undefined>}` : T[K];
};

/** The plugins as the application's native shell hands them to its pages. */
interface Plugins {
  Network: Pick<NetworkPlugin, "getStatus" | "addListener">;
  Geolocation: Pick<GeolocationPlugin, "getCurrentPosition">;
  InAppBrowser: Pick<InAppBrowserPlugin, "openInWebView" | "close" | "removeAllListeners" | "addListener">;
  PushNotifications: Pick<PushNotificationsPlugin, "requestPermissions" | "register" | "addListener">;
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

/** The plugin's defaults without the address line. An iPhone opens no window when one of them is missing. */
export const webViewOptions: WebViewOptions = {
  showURL: false,
  showToolbar: true,
  clearCache: true,
  clearSessionCache: true,
  mediaPlaybackRequiresUserAction: false,
  closeButtonText: "Close",
  toolbarPosition: 0,
  showNavigationButtons: true,
  leftToRight: false,
  customWebViewUserAgent: null,
  android: { allowZoom: false, hardwareBack: true, pauseMedia: true, isIsolated: true },
  iOS: {
    allowOverScroll: true,
    enableViewportScale: false,
    allowInLineMediaPlayback: false,
    surpressIncrementalRendering: false,
    viewStyle: 2,
    animationEffect: 2,
    allowsBackForwardNavigationGestures: true,
  },
};

export function phoneOf({ Plugins, getPlatform }: NativeShell): Partial<Phone> {
  const { Network, Geolocation, InAppBrowser, PushNotifications, Camera, FilePicker, Filesystem } = Plugins;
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
    openBrowser(url, onLoadStart, onDismiss) {
      if (onDismiss) InAppBrowser.addListener("browserClosed", onDismiss);
      InAppBrowser.addListener("browserPageNavigationCompleted", (page) => page.url && onLoadStart(page.url));
      InAppBrowser.openInWebView({ url, options: webViewOptions }).catch(console.log);
      // In parallel: the page may be left before the first call returns.
      const close = () => Promise.all([InAppBrowser.removeAllListeners(), InAppBrowser.close()]);
      return { close: () => void close().catch(console.log) };
    },
    async registerPush(onToken) {
      const { receive } = await PushNotifications.requestPermissions();
      if (receive !== "granted") return;
      PushNotifications.addListener("registration", ({ value }) => onToken(value));
      const failed = new Promise<never>((_, reject) =>
        PushNotifications.addListener("registrationError", ({ error }) => reject(error)),
      );
      await Promise.race([PushNotifications.register(), failed]);
    },
    onPush(show) {
      PushNotifications.addListener("pushNotificationReceived", ({ title, body, data }) =>
        show({
          alert: body ?? title,
          sound: data?.sound,
          badge: data?.badge ? Number(data.badge) : undefined,
        }),
      );
    },
    async takePicture(source) {
      const photo: Parameters<typeof Camera.getPhoto>[0] = {
        quality: 40,
        allowEditing: false,
        saveToGallery: true,
        resultType: "base64",
        source: source === "camera" ? "CAMERA" : "PHOTOS",
      };
      // The plugin fails when somebody goes back without a picture.
      return (await Camera.getPhoto(photo).catch(() => undefined))?.base64String;
    },
    async pickFile() {
      const [file] = (await FilePicker.pickFiles({ limit: 1, readData: true })).files;
      return file?.data && `data:${file.mimeType};base64,${file.data}`;
    },
    async saveFile(name, data) {
      if (isIos) {
        await Filesystem.writeFile({
          path: `downloads/${name}`,
          data,
          directory: "DOCUMENTS",
          recursive: true,
        });
        return true;
      }
      if ((await Filesystem.checkPermissions()).publicStorage !== "granted") {
        const { publicStorage } = await Filesystem.requestPermissions();
        if (publicStorage !== "granted") console.warn("storage permission is not turned on");
        return false;
      }
      await Filesystem.writeFile({
        path: `Download/${name}`,
        data,
        directory: "EXTERNAL_STORAGE",
        recursive: true,
      });
      return true;
    },
  };
}
