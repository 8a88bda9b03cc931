/*
 * Colours areas by churn level or by energy level and adds them as backdrops, which lie behind the
 * page's other data and don't count as rows for the view to seek. Both builders hand one sublayer
 * to `addServiceLayer`; the energy colours also serve the thematic layers.
 */
import { layerPath } from "../../../../contract/map-services";
import type { GeoPageContext } from "../page-context";
import type { PopupTemplate } from "../page-state";
import { isIn } from "../where";
import { addServiceLayer } from "./service-layer";
import { fillsByValue, titled } from "./symbols";
import { fields } from "./templates";

/**
 * The keys are capitalised here and lower case in `energyColors`, so neither table can stand in
 * for the other.
 */
export const churnColors = {
  "Very High": "rgba(138,132,197,0.85)",
  High: "rgba(80,152,177,0.85)",
  Medium: "rgba(129,158,74,0.85)",
  Low: "rgba(211,177,54,0.85)",
  "Very Low": "rgba(228,223,106,0.85)",
};

export const energyColors = {
  "very high": "rgba(243,1,0,0.85)",
  high: "rgba(244,135,0,0.85)",
  medium: "rgba(253,236,0,0.85)",
  low: "rgba(127,214,0,0.85)",
  "very low": "rgba(0,172,0,0.85)",
};

/**
 * `level` is the name of the attribute to show, not a level itself.
 */
const consumption = (level: string) => fields([level, "Energy Consumption:"]);

/** The churn levels, which are known for Texas only. */
export const addFeatureLayer = (page: GeoPageContext) =>
  addServiceLayer(page, {
    id: "energyconsumtionLayer",
    opacity: 1,
    isBackdrop: true,
    sublayers: [
      {
        path: layerPath("churnAreas"),
        where: "State='TX'",
        outFields: ["ChurnLevel", "ZIP", "State"],
        renderer: titled("Energy consumption", fillsByValue("ChurnLevel", churnColors)),
        template: { title: ({ ZIP }) => String(ZIP), fields: consumption("ChurnLevel") },
      },
    ],
  });

const energyTemplate: PopupTemplate = {
  // Reads CITY and ZIP, so a layer with this template has to ask for both in its `outFields`.
  title: ({ CITY, ZIP }) => `${CITY}(${ZIP})`,
  fields: consumption("LEVEL_ALL"),
};

/** The energy levels of a customer group. The thematic page also outlines areas that have none. */
export async function addFeatureLayerDunmere(
  page: GeoPageContext,
  groupId: string,
  cities: readonly string[],
  isThematic: boolean,
) {
  // Without a group nothing is requested, and a layer already on the map stays there.
  if (!groupId) return;
  // The id depends on the page, so the thematic layer doesn't replace the ordinary one. Group 2
  // without cities gives `CUSTOMERGROUPID=2`; chosen cities are joined to it with AND, because an
  // empty city list must not narrow the result. The thematic variant adds a colour with alpha 0,
  // which leaves the fill invisible.
  await addServiceLayer(page, {
    id: isThematic ? "customerLocation" : "energyconsumtionLayerdunmere",
    opacity: 1,
    isBackdrop: true,
    sublayers: [
      {
        path: layerPath(isThematic ? "customerAreas" : "energyAreas"),
        where: `CUSTOMERGROUPID=${groupId}${cities.length > 0 ? ` AND ${isIn("CITY", cities)}` : ""}`,
        outFields: ["LEVEL_ALL", "ZIP", "CITY"],
        renderer: titled(
          "Energy consumption",
          fillsByValue("LEVEL_ALL", isThematic ? { ...energyColors, "": "rgba(253,236,0,0)" } : energyColors),
        ),
        template: energyTemplate,
      },
    ],
  });
}
