import { DefaultWebViewOptions } from "@capacitor/inappbrowser";
import { expect, test } from "vitest";
import { webViewOptions } from "./plugins";

test("the window for the identity server has the plugin's own defaults but for the address line", () => {
  expect(webViewOptions).toEqual({ ...DefaultWebViewOptions, showURL: false });
});
