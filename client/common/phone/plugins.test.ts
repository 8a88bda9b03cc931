/*
 * Builds the expected options from the plugin's own defaults and a few overrides, so an option
 * left out of webViewOptions fails here.
 */
import { DefaultWebViewOptions } from "@capacitor/inappbrowser";
import { expect, test } from "vitest";
import { webViewOptions } from "./plugins";

test("the window over the application has every option that the plugin knows", () => {
  const own = { showURL: false, clearCache: false, clearSessionCache: false };
  const android = { ...DefaultWebViewOptions.android, allowZoom: true };
  expect(webViewOptions()).toEqual({ ...DefaultWebViewOptions, ...own, android });
});
