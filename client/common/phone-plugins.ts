/*
 * Turns the native shell's plugins into the part of Phone that they can serve. Most plugins report
 * through listeners, which phoneOf translates into the callbacks that its callers hand over. The
 * connection type is the one state kept between calls: it is filled by an early query and by
 * change events, and read without waiting.
 */
import type { Phone } from "./phone";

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
}

export interface NativeShell {
  isNativePlatform(): boolean;
  getPlatform(): string;
  Plugins: Plugins;
}

/**
 * Call it once per page: each call adds another network listener. The result is partial, so the
 * caller has to supply the remaining methods of Phone.
 */
export function phoneOf({ Plugins, getPlatform }: NativeShell): Partial<Phone> {
  const { Network, Geolocation, InAppBrowser, PushNotifications } = Plugins;
  // The pages ask without waiting, so the state of the connection is followed from the start.
  let connectionType = "unknown";
  const follow = (status: { connectionType: string }) => {
    connectionType = status.connectionType;
  };
  // Until this answer or a first change arrives, the type stays "unknown"; a failed query is only
  // logged.
  Network.getStatus().then(follow, console.log);
  Network.addListener("networkStatusChange", follow);
  // Any platform other than "ios" counts as "android".
  return {
    platform: getPlatform() === "ios" ? "ios" : "android",
    // A function rather than a value, so that each call reads the latest status.
    connectionType: () => connectionType,
    position: async () => (await Geolocation.getCurrentPosition()).coords,
    openBrowser(url, onLoadStart) {
      // Added before the window opens, so that no early page load is missed. Events without an
      // address are skipped.
      InAppBrowser.addListener("browserPageNavigationCompleted", (page) => page.url && onLoadStart(page.url));
      InAppBrowser.openInWebView({ url, options: { showURL: false } }).catch(console.log);
      const close = async () => {
        // Without this, the next openBrowser would still call the onLoadStart of this window as
        // well.
        await InAppBrowser.removeAllListeners();
        await InAppBrowser.close();
      };
      return { close: () => void close().catch(console.log) };
    },
    async registerPush(onToken) {
      const { receive } = await PushNotifications.requestPermissions();
      // A refusal is no error: the promise resolves, and onToken is not called.
      if (receive !== "granted") return;
      // Listens before register() is called, since the token arrives as an event and not as its
      // result.
      PushNotifications.addListener("registration", ({ value }) => onToken(value));
      const failed = new Promise<never>((_, reject) =>
        PushNotifications.addListener("registrationError", ({ error }) => reject(error)),
      );
      // A registrationError that comes before register() resolves rejects the whole call with the
      // plugin's error text.
      await Promise.race([PushNotifications.register(), failed]);
    },
    onPush(show) {
      // The title stands in only where the body is missing. A badge arrives as text, so "3"
      // becomes 3, and an empty or missing one becomes undefined.
      PushNotifications.addListener("pushNotificationReceived", ({ title, body, data }) =>
        show({
          alert: body ?? title,
          sound: data?.sound,
          badge: data?.badge ? Number(data.badge) : undefined,
        }),
      );
    },
  };
}
