/*
 * Shows places from map services, with a renderer and popup fields for each kind. The exported
 * functions all hand their sublayers to show, which adds them under the one id pointlocation.
 * Facilities and offices are taken whole, while incidents and house values are limited to the
 * page's project. mortgages is the only one with two sublayers, and it also logs the map's extent.
 */
import type { Extent } from "ol/extent";
import { householdFields, householdPrefix, layerPath } from "../../../../contract/map-services";
import { addServiceLayer, type Sublayer } from "../layers/service-layer";
import { fillsByBreaks, fillsByValue, markers, titled } from "../layers/symbols";
import { chart, fields } from "../layers/templates";
import type { GeoPageContext } from "../page-context";

const show = (page: GeoPageContext, ...sublayers: Sublayer[]) =>
  addServiceLayer(page, { id: "pointlocation", sublayers });

/**
 * Project 122 has facilities of its own; the other projects share one path.
 */
export const facilities = (page: GeoPageContext) =>
  show(page, {
    path: layerPath(Number(page.ProjectId) === 122 ? "quillmarFacilities" : "facilities"),
    where: "1=1",
    renderer: markers("Facility", "#f2a72e"),
    template: { fields: fields("CITY", "STATE", ["STREET_ADD", "STREET"]) },
  });

export const offices = (page: GeoPageContext) =>
  show(page, {
    path: layerPath("offices"),
    where: "1=1",
    renderer: markers("Office", "#f2a72e"),
    template: { fields: fields("Offices", "Address") },
  });

/**
 * Each pair gives the field's name in the service, then the label shown for it.
 */
export const motorIncidents = (page: GeoPageContext) =>
  show(page, {
    path: layerPath("motorIncidents"),
    where: `PROJECTID=${page.ProjectId}`,
    renderer: markers("Incident", "#c4553f"),
    template: {
      fields: fields(
        ["Garage", "Garage:"],
        ["CHO", "CHO:"],
        ["Inspection", "Inspection:"],
        ["Incident_D", "IncidentDate:"],
        ["Hire_Days", "HireDays:"],
        ["Total_Days", "TotalDays:"],
        ["Hire_Cost", "HireCost:"],
        ["Labour_per", "LabourPerHour:"],
        ["Repair_Cos", "RepairCost:"],
        ["Roadworthy", "Roadworthy:"],
      ),
    },
  });

/**
 * Maps each prefixed field name to its plain one. The zoning popup uses the keys to read the
 * values, and the plain names as labels.
 */
const joinedFields = Object.fromEntries(householdFields.map((name) => [householdPrefix + name, name]));
const zoneColors = { R1: "#f3d662", R3: "#e39b2d", NC: "#c4553f", OS: "#5b8f4e" };
/**
 * One colour for each of the four breaks used in mortgages; change the two lists together.
 */
const houseValueColors = ["#dcecef", "#a9d2db", "#6fb0c1", "#2f8599"];

/**
 * A zone without a colour of its own, say R5, gets no style at first and is then styled as
 * "Other", in #b9a9d6.
 */
function zoningRenderer() {
  const renderer = titled("Zoning", fillsByValue("ZONING", { ...zoneColors, Other: "#b9a9d6" }, 1));
  // Towns name their zones as they like, and none may be left undrawn.
  const style: typeof renderer.style = (attributes, feature) =>
    renderer.style(attributes, feature) ?? renderer.style({ ZONING: "Other" }, feature);
  // Only style is replaced in the copy. The new function still calls the style of the first
  // renderer, so it does not call itself.
  return { ...renderer, style };
}

/**
 * An OpenLayers extent lists its bounds as minimum x, minimum y, maximum x, maximum y, which is
 * the order of the names here.
 */
const showExtent = (extent: Extent) =>
  console.log(
    ["XMin", "YMin", "XMax", "YMax"].map((name, i) => `${name}: ${extent[i]?.toFixed(2)}`).join(" "),
  );

export function mortgages(page: GeoPageContext) {
  // moveend fires when a move is over, so a drag logs its final extent and not every step.
  page.map.on("moveend", () => showExtent(page.map.getView().calculateExtent()));
  // The house values are filtered by project, but the zoning sublayer is not. Both show the
  // household figures, which the zoning layer holds under prefixed names.
  return show(
    page,
    {
      path: layerPath("mortgage"),
      where: `PROJECTID=${page.ProjectId}`,
      renderer: titled(
        "Average house value",
        fillsByBreaks("AverageHouseValue", [0, 700_000, 1_000_000, 1_300_000], houseValueColors, 0.8),
      ),
      template: {
        fields: fields("State", "County", "City", ["ZIPCODE", "ZipCode"], ...householdFields),
        chart: chart("pie", householdFields),
      },
    },
    {
      path: layerPath("mortgage", 1),
      where: "1=1",
      renderer: zoningRenderer(),
      template: {
        fields: fields("ZONING", "ZIPCODE", "ZONEDESC", ...Object.entries(joinedFields)),
        chart: chart("pie", Object.keys(joinedFields), joinedFields),
      },
    },
  );
}
