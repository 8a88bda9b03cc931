/*
 * Checks when the support desk's button and script are added to the page, and with which
 * attributes. Each start writes fresh settings and a fresh session, loads the module again and
 * hands back the script element, or null.
 */
import { expect, test, vi } from "vitest";
import { session } from "../common/stores";

// The script is only looked at here, not loaded.
const { happyDOM } = window as unknown as { happyDOM: { settings: Record<string, unknown> } };
// With file loading disabled, happy-dom would otherwise report the added script as failed.
happyDOM.settings.handleDisabledFileLoadingAsSuccess = true;

async function start(scriptUrl: string, integrity: string) {
  const settings = JSON.stringify({ rootUrl: location.href, supportWidget: { integrity } });
  // Replacing the body also removes an earlier button, whose presence would make the next start
  // return early.
  document.body.innerHTML = `<script type="application/json" id="deployment">${settings}</script>`;
  session.set("helvoScriptUrl", scriptUrl);
  session.set("productCode", "Voxtrel");
  // The settings of the page are read as the module loads.
  vi.resetModules();
  (await import("./support-widget")).startSupportWidget();
  // The settings block is a script too, but has no src, so it does not match.
  return document.querySelector<HTMLScriptElement>("script[src]");
}

test("somebody else's code runs from HTTPS and with its digest only", async () => {
  expect(await start("", "")).toBeNull();
  expect(await start("http://desk.example/widget.js", "sha384-abc")).toBeNull();
  expect(await start("https://desk.example/widget.js", "")).toBeNull();
  expect(document.getElementById("helvoImage")).toBeNull();

  const script = await start("https://desk.example/widget.js", "sha384-abc");
  expect(script).toMatchObject({ integrity: "sha384-abc", crossOrigin: "anonymous" });
  expect(document.querySelector<HTMLInputElement>("#productName")?.value).toBe("Voxtrel");
});
