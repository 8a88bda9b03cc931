/*
 * Adds the support desk's image button, the elements that go with it, and its script to the end of
 * the page. The addresses and product code come from the session, the digest from the deployment
 * settings.
 */
import { deployment } from "../common/deployment";
import { element } from "../common/screen/element";
import { session } from "../common/stores";
import { text } from "../common/texts/labels";
import "./support-widget.css";

/** Adds the support desk's button. Its third-party script is loaded only over HTTPS and with an integrity digest. */
export function startSupportWidget() {
  const src = session.get("helvoScriptUrl");
  const integrity = deployment?.supportWidget.integrity;
  // A missing address or digest means no button at all, not a button without its script. The last
  // check makes a second call do nothing.
  if (!src?.startsWith("https:") || !integrity || document.getElementById("helvoImage")) return;
  const hidden = (id: string, value = "") => element("input", { type: "hidden", id, value });
  // The script stands last, so the elements before it are already in the page when it runs.
  document.body.append(
    element("input", {
      type: "image",
      id: "helvoImage",
      alt: text("frame_supportDesk", "Need Help?"),
      src: session.get("helvoLogoUrl") ?? "",
    }),
    element("div", { id: "masterDiv" }),
    hidden("productName", session.get("productCode") ?? "Product Code"),
    hidden("userName"),
    hidden("userEmail"),
    element("div", { id: "overlay" }),
    element("script", { src, integrity, crossOrigin: "anonymous" }),
  );
}
