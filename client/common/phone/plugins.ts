import type { Phone } from "./index";

/** The plugins as the application's native shell hands them to its pages. */
interface Plugins {
  Network: {
    getStatus(): Promise<{ connectionType: string }>;
    addListener(
      event: "networkStatusChange",
      listener: (status: { connectionType: string }) => void,
    ): unknown;
  };
  Geolocation: { getCurrentPosition(): Promise<{ coords: { latitude: number; longitude: number } }> };
  InAppBrowser: {
    openInWebView(options: { url: string; options: { showURL: boolean } }): Promise<void>;
    close(): Promise<void>;
    removeAllListeners(): Promise<void>;
    addListener(event: "browserPageNavigationCompleted", listener: (page: { url?: string }) => void): unknown;
    addListener(event: "browserClosed", listener: () => void): unknown;
  };
  PushNotifications: {
    requestPermissions(): Promise<{ receive: string }>;
    register(): Promise<void>;
    addListener(event: "registration", listener: (token: { value: string }) => void): unknown;
    addListener(event: "registrationError", listener: (problem: { error: string }) => void): unknown;
    addListener(
      event: "pushNotificationReceived",
      listener: (push: { title?: string; body?: string; data?: { sound?: string; badge?: string } }) => void,
    ): unknown;
  };
  Camera: {
    getPhoto(options: {
      quality: number;
      allowEditing: boolean;
      saveToGallery: boolean;
      resultType: "base64";
      source: "CAMERA" | "PHOTOS";
    }): Promise<{ base64String?: string }>;
  };
  FilePicker: {
    pickFiles(options: { limit: number; readData: boolean }): Promise<{
      files: { mimeType: string; data?: string }[];
    }>;
  };
  Filesystem: {
    checkPermissions(): Promise<{ publicStorage: string }>;
    requestPermissions(): Promise<{ publicStorage: string }>;
    writeFile(file: {
      path: string;
      data: string;
      directory: "EXTERNAL_STORAGE" | "DOCUMENTS";
      recursive: boolean;
    }): Promise<unknown>;
  };
}

export interface NativeShell {
  isNativePlatform(): boolean;
  getPlatform(): string;
  Plugins: Plugins;
}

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
      InAppBrowser.openInWebView({ url, options: { showURL: false } }).catch(console.log);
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
      const photo = {
        quality: 40,
        allowEditing: false,
        saveToGallery: true,
        resultType: "base64" as const,
        source: source === "camera" ? ("CAMERA" as const) : ("PHOTOS" as const),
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
