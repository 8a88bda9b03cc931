/*
 * Starts one edition of the map page: it looks the edition up by name, creates its page, wires the
 * turning of the device, starts the edition's own work and renders the screen. The page object is
 * shared by the edition's start, its dialogs and the screen, so it's created before them.
 */
import { MantineProvider } from "@mantine/core";
import "@mantine/core/styles/default-css-variables.layer.css";
import "@mantine/core/styles/baseline.layer.css";
import "@mantine/core/styles/global.layer.css";
import "ol/ol.css";
import { createRoot } from "react-dom/client";
import "../../common/screen/base.css";
import { providerProps } from "../../common/screen/theme";
import { keepTranslatedTexts } from "../../common/screen/translated-texts";
import { createPage } from "./create-map";
import type { Edition } from "./editions/edition";
import { editions } from "./editions/table";
import type { GeoPageContext } from "./page-context";
import { MapScreen } from "./screen/map-screen";

function orientationChanged({ map }: GeoPageContext, { ignoresUpright }: Edition) {
  const angle = screen.orientation?.angle;
  // An angle of 0 and a browser that reports no angle both count as upright here.
  if (ignoresUpright && !angle) return;
  console.log(`Orientation changed: ${angle}`);
  map.updateSize();
}

/** Not `openPage`: a map stands in a frame, needs no sign-in, and leaves the stores and the analytics alone. */
export function openEdition(name: keyof typeof editions) {
  const edition: Edition = editions[name];
  const page = createPage(edition);
  document.title = "Orvix - Thrumwell ";
  // Allows panning by touch but not the browser's pinch zoom of the whole page.
  if (edition.locksPageZoom) document.documentElement.style.touchAction = "pan-x pan-y";
  const turn = "onorientationchange" in window ? "orientationchange" : "resize";
  if (!edition.isLegacy) addEventListener(turn, () => orientationChanged(page, edition));
  const dialogs = edition.dialogs?.(page);
  // The step through a resolved promise delays `start` until the rendering below has been
  // requested, and turns an exception it throws at once into a rejection, so the screen still
  // appears. The page already counts as waiting from this call on.
  void page.whileWaiting(Promise.resolve().then(() => edition.start?.(page)));
  keepTranslatedTexts();
  createRoot(document.getElementById("root") as HTMLElement).render(
    <MantineProvider {...providerProps}>
      <MapScreen page={page} edition={edition} dialogs={dialogs} />
    </MantineProvider>,
  );
}
