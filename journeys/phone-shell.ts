/*
 * Builds the script text that lets a page believe it runs inside the phone application. In the
 * page, startNative keeps the simulated phone's state and plugins and puts a message port on
 * window, Capacitor's bridge then starts on top of that port, and exportPlugins adds the proxies
 * that the application calls. A call travels from proxy through bridge and port to answer, which
 * runs the plugin and sends the result back under the same callback id. Events take the same way
 * back, through the listeners that the page registered.
 */
import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import { dirname, join } from "node:path";
import type { NativeShell } from "../client/common/phone/plugins";
import { pdfWith } from "../service/testing/documents";

/**
 * Fields left out get their values in shellScript: an Android phone on wifi without pushes.
 */
export interface ShellOptions {
  platform?: "android" | "ios";
  connection?: "wifi" | "none";
  /** Registered for the makers' pushes. */
  hasPushes?: boolean;
}

type Plugins = NativeShell["Plugins"];
/** What a plugin does itself. Its listeners are the shell's. */
type Native = { [Name in keyof Plugins]: Omit<Plugins[Name], "addListener" | "removeAllListeners"> };

/**
 * One message from the bridge. The answer must carry the same callbackId, or the waiting call is
 * never settled. Only addListener fills in eventName.
 */
interface Call {
  callbackId: string;
  pluginId: string;
  methodName: string;
  options: { eventName?: string };
}

/** The native side of the application, as the sources of Capacitor and its plugins have it. Runs in the page. */
function startNative(options: Required<ShellOptions> & { documentData: string }) {
  const { platform, connection, hasPushes, documentData } = options;
  const isIos = platform === "ios";
  const shell = window as unknown as Record<string, unknown> & {
    openWindow(url: string): Promise<void>;
    closeWindow(): Promise<boolean>;
    takeLatePicture(): Promise<string | undefined>;
    androidBridge?: { postMessage(call: string): void; onmessage?(event: { data: string }): void };
    Capacitor?: { fromNative(answer: object): void };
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
  // This is the object itself and no copy, so a change made through it counts from the next plugin
  // call on.
  shell.phoneFiles = files;

  // Replaced as a whole when a plugin's listeners are removed, so read it afresh and keep no
  // reference to it.
  let listeners: { plugin: string; event?: string; tell(data?: unknown): void }[] = [];
  const emit = (event: string, data?: unknown) => {
    // Filtering first gives a list of its own, so a listener that registers another one while it
    // is told does not lengthen this round. The result says whether anybody listened, which the
    // Back button needs.
    const told = listeners.filter((listener) => listener.event === event);
    for (const listener of told) listener.tell(data);
    return told.length > 0;
  };
  // Throws, so nothing after it runs in the plugin method. The catch in answer turns it into a
  // failed call with this message and code.
  const refuse = (message: string): never => {
    throw Object.assign(new Error(message), { code: "OS-PLUG-0000" });
  };
  // An event without an address reaches its listeners without data: browserClosed gives undefined,
  // while a finished navigation gives an object with its url.
  addEventListener("window-event", (happened) => {
    const { event, url } = (happened as CustomEvent<{ event: string; url?: string }>).detail;
    emit(event, url === undefined ? undefined : { url });
  });
  addEventListener("back-button", () => {
    // Where nobody listens, the plugin goes back by itself, and never leaves the application.
    if (!emit("backButton", { canGoBack: history.length > 1 })) history.back();
  });

  const unmeasured = { altitude: null, altitudeAccuracy: null, speed: null, course: null };
  const headings = { heading: null, magneticHeading: null, trueHeading: null, headingAccuracy: null };
  const coords = { latitude: 59.9, longitude: 10.7, accuracy: 20, ...unmeasured, ...headings };
  let isComingUp = false;
  // A function, because the answer changes once requestPermissions has set mayStore. An iPhone is
  // granted storage from the start.
  const storage = () => ({ publicStorage: files.mayStore || isIos ? "granted" : "prompt" }) as const;
  const plugins: Native = {
    App: {
      minimizeApp: async () => {
        files.isPutAway = true;
      },
    },
    Network: {
      getStatus: async () => ({ connected: connection !== "none", connectionType: connection }),
    },
    Geolocation: { getCurrentPosition: async () => ({ timestamp: Date.now(), coords }) },
    InAppBrowser: {
      openInWebView: async ({ url }: { url: string }) => {
        if (!/^https?:\/\//.test(url)) refuse("The URL provided must begin with either http:// or https://.");
        // Set before the window is asked for, so that a close during the whole opening is refused
        // on an iPhone.
        isComingUp = isIos;
        await shell.openWindow(url);
        // An iPhone moves the window up, and its page loads meanwhile.
        if (isIos) await new Promise((resolve) => setTimeout(resolve, 1000));
        isComingUp = false;
      },
      close: async () => {
        // While the window is coming up, closeWindow is not even called, and the window stays.
        // Otherwise it answers false where no window was open, which is refused too.
        if (isComingUp || !(await shell.closeWindow())) refuse("There's no browser view to close.");
      },
    },
    ...(hasPushes && {
      PushNotifications: {
        requestPermissions: async () => ({ receive: "granted" }),
        // The call is answered without a value, and the token follows as an event of its own. A
        // listener must therefore be registered to receive it.
        register: async () => void setTimeout(emit, 0, "registration", { value: "token-of-this-phone" }),
      },
    }),
    Camera: {
      getPhoto: async () =>
        files.picture
          ? { base64String: files.picture, format: "jpeg", saved: true }
          : refuse("User cancelled photos app"),
    },
    FilePicker: {
      pickFiles: async () => (files.document ? { files: [files.document] } : refuse("pickFiles canceled.")),
    },
    Filesystem: {
      checkPermissions: async () => storage(),
      requestPermissions: async () => {
        files.mayStore = true;
        return storage();
      },
      writeFile: async ({ path, data, directory }) => {
        // Android checks the folder before the permission, so a write elsewhere fails with EACCES
        // even after storage was granted. A second write to the same path replaces the first.
        if (directory !== "DOCUMENTS" && !isIos)
          refuse("'writeFile' failed with: EACCES (Permission denied)");
        if (storage().publicStorage !== "granted")
          refuse("Unable to do file operation, user denied permission.");
        files.saved[path] = String(data);
        return { uri: `file:///${path}` };
      },
    },
  };

  const send = (answer: object) => {
    // Going through JSON drops undefined fields and passes no live objects, as a real bridge
    // would. Android's side takes the text, the iPhone's the parsed object.
    const data = JSON.stringify(answer);
    if (isIos) shell.Capacitor?.fromNative(JSON.parse(data));
    else shell.androidBridge?.onmessage?.({ data });
  };
  // Registering gets no answer of its own. Each event is sent under the callback id of the
  // registration, and save tells the bridge to keep that callback for the next one.
  async function listen({ callbackId: id, pluginId: plugin, options: { eventName: event } }: Call) {
    const tell = (data: unknown) =>
      send({ callbackId: id, pluginId: plugin, success: true, save: true, data });
    listeners.push({ plugin, event, tell });
    // Only this event asks for the late picture, and takeLatePicture gives it out once, so a
    // second listener is told nothing.
    const base64String = event === "appRestoredResult" && (await shell.takeLatePicture());
    if (base64String)
      tell({ pluginId: "Camera", methodName: "getPhoto", success: true, data: { base64String } });
  }
  async function answer(call: Call) {
    const { callbackId, pluginId, methodName, options } = call;
    if (pluginId === "Console") return;
    if (methodName === "addListener") return listen(call);
    // Goes on below, where no plugin has a method of this name, so the call succeeds without data.
    if (methodName === "removeAllListeners")
      listeners = listeners.filter(({ plugin }) => plugin !== pluginId);
    // An unknown plugin makes the lookup below throw, and the caller gets a failure. An unknown
    // method of a known plugin succeeds with undefined.
    const plugin = plugins[pluginId as keyof Native] as Record<string, (options: object) => Promise<unknown>>;
    try {
      const data = await plugin[methodName]?.(options);
      send({ callbackId, pluginId, methodName, success: true, data });
    } catch (error) {
      // The message is picked out by hand because JSON leaves out an Error's own message.
      const { message, code } = error as Error & { code?: string };
      send({ callbackId, pluginId, methodName, success: false, error: { message, code } });
    }
  }
  // The iPhone's port takes the call as an object, Android's as JSON text.
  if (isIos) shell.webkit = { messageHandlers: { bridge: { postMessage: answer } } };
  // Android runs no plugin for a frame.
  else shell.androidBridge = { postMessage: (call) => window === top && void answer(JSON.parse(call)) };
  // Only the names leave, such as Network with getStatus. Without hasPushes, PushNotifications is
  // missing here and so gets no proxy either.
  return Object.fromEntries(Object.entries(plugins).map(([name, own]) => [name, Object.keys(own)]));
}

/** What Capacitor writes into each page for its plugins. */
function exportPlugins(methods: Record<string, string[]>) {
  type Listener = (event: unknown) => void;
  const { Capacitor } = window as unknown as {
    Capacitor: {
      Plugins: Record<string, unknown>;
      addListener(plugin: string, event: string, listener: Listener): unknown;
      nativePromise(plugin: string, method: string, options?: object): Promise<unknown>;
    };
  };
  for (const [plugin, own] of Object.entries(methods)) {
    // addListener is kept apart, since its callback runs many times and a promise settles once.
    const promised = [...own, "removeAllListeners"].map((method) => [
      method,
      (options?: object) => Capacitor.nativePromise(plugin, method, options),
    ]);
    const addListener = (event: string, listener: Listener) => Capacitor.addListener(plugin, event, listener);
    Capacitor.Plugins[plugin] = { ...Object.fromEntries(promised), addListener };
  }
}

/**
 * Found through the package's own package.json, wherever it is installed. The bridge is read once,
 * when this module loads, and serves both platforms.
 */
const capacitor = dirname(createRequire(import.meta.url).resolve("@capacitor/android/package.json"));
const bridge = readFileSync(join(capacitor, "capacitor/src/main/assets/native-bridge.js"), "utf8");

/**
 * Stands in for the native part of the phone application. Capacitor's own bridge runs above it, but not on the page that an
 * Android phone shows without its server, nor in an iPhone's frames.
 */
export function shellScript(options: ShellOptions): string {
  const all = {
    platform: "android",
    connection: "wifi",
    hasPushes: false,
    documentData: pdfWith().toString("base64"),
    ...options,
  };
  const place = all.platform === "ios" ? "window === top" : "true";
  // Both functions are inserted as source text, so they may use only their parameters and what the
  // browser offers, nothing from this module. The order matters: the bridge looks for the port
  // that startNative has set, and exportPlugins needs the bridge's nativePromise and addListener.
  return `if (${place}) {
    const methods = (${startNative})(${JSON.stringify(all)});
    if (location.pathname !== "/index.html") {
      window.Capacitor = { DEBUG: false, isLoggingEnabled: false, Plugins: {} };
      ${bridge}
      (${exportPlugins})(methods);
    }
  }`;
}
