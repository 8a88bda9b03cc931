import { isApplication, nativeShell } from "../stores";
import { type NativeShell, phoneOf } from "./plugins";

/** The device features that screens use, with fallbacks for browsers. */
export interface Phone {
  platform: "android" | "ios" | "web";
  /** "none" when offline; see the network check for the others. */
  connectionType(): string;
  position(): Promise<{ latitude: number; longitude: number }>;
  /** Opens an address in a window over the application and tells each page that has loaded there after the first. */
  openBrowser(
    url: string,
    onLoaded?: (url: string) => void,
    onDismiss?: () => void,
  ): { close(): Promise<void> };
  /** Takes over the phone's own Back button. `leave` puts the application away as it is. */
  onBackButton(listener: (leave: () => void) => void): void;
  /** Asks for the phone's push token, where the application has pushes; `onToken` is called again for each new one. */
  registerPush(onToken: (token: string) => void): Promise<void>;
  onPush(show: (push: PushMessage) => void): void;
  playSound(name: string): void;
  setBadge(count: number): Promise<void>;
  /** A picture as base64; undefined when cancelled. `inGallery` also stores it among the person's own pictures. */
  takePicture(source: "camera" | "library", inGallery?: boolean): Promise<string | undefined>;
  /** Gives the picture that was being taken when Android ended the application behind its camera. */
  onLatePicture(take: (picture: string) => void): void;
  /** Any file of the phone, as a data URL; undefined when cancelled. */
  pickFile(): Promise<string | undefined>;
  /** Saves base64 content among the person's files and gives its path. Nothing when only the permission was requested. */
  saveFile(name: string, content: string): Promise<string | undefined>;
}

export interface PushMessage {
  alert?: string;
  sound?: string;
  badge?: number;
}

/** In the application by its platform: larger iPads call themselves "Macintosh". */
export const isMobileDevice = () =>
  isApplication ||
  /Android|iPhone|iPad|iPod|Windows Phone|Mobile|Tablet|Silk|Kindle/i.test(navigator.userAgent);
export const detectIos = () => phone().platform === "ios" || /iphone|ipad|ipod/i.test(navigator.userAgent);

const browser: Phone = {
  platform: "web",
  // A browser's own connection types, such as "bluetooth" and "other", do not mean offline.
  connectionType: () => (navigator.onLine ? "unknown" : "none"),
  position: () =>
    new Promise((resolve, reject) => {
      const options = { maximumAge: 60_000, timeout: 10_000 };
      navigator.geolocation.getCurrentPosition((found) => resolve(found.coords), reject, options);
    }),
  openBrowser(url) {
    location.assign(url);
    return { close: async () => {} };
  },
  onBackButton: () => {},
  registerPush: async () => {},
  onPush: () => {},
  playSound: (name) => void new Audio(name).play().catch(() => {}),
  setBadge: async (count) => navigator.setAppBadge?.(count).catch(() => {}),
  // Pages of a browser have their own fields and links for files.
  takePicture: async () => undefined,
  onLatePicture: () => {},
  pickFile: async () => undefined,
  saveFile: async () => undefined,
};

declare global {
  interface Window {
    /** Put there by the phone application's native shell before a page starts, and by tests. */
    Capacitor?: NativeShell;
  }
}

const current: Phone = { ...browser, ...(isApplication && phoneOf(nativeShell as NativeShell)) };

export const phone = () => current;
