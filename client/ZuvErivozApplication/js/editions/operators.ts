/*
 * Defines two editions that plot operator records as clustered pins over location polygons: one is
 * filtered by date and location, the other by operator or by date, with a zoom to a chosen
 * location. Their pins go through loadRecords under a single layer id, which a search sweeps
 * before it loads again. The where clause is read from the date boxes, so both start functions set
 * those before they build one. The second edition keeps its last applied date clause in a module
 * variable, apart from what the boxes hold now.
 */
import { type Attributes, layerPath } from "../../../../contract/map-services";
import { clusterEditions } from "../layers/cluster-editions";
import { type ClusterLoad, loadClusters } from "../layers/load-clusters";
import { operatorPins } from "../layers/pins";
import { addServiceLayer, extentOf } from "../layers/service-layer";
import { fillsByBreaks, outlines, type Renderer, titled } from "../layers/symbols";
import { chart, fields } from "../layers/templates";
import type { GeoPageContext } from "../page-context";
import type { PopupTemplate } from "../page-state";
import { countryView, queryLayer, showAlert, toOption } from "../requests";
import { degrees, metres, type ViewSpec } from "../view";
import { filterDate, isIn } from "../where";
import {
  control,
  dateBoxes,
  type Edition,
  type FilterDialog,
  firstLoad,
  mainDialog,
  setDates,
} from "./edition";

const records = layerPath("operatorRecords");
const locations = layerPath("operatorLocations");
const outFields = [
  "COST",
  "OPERATOR",
  "CLIENTNAME",
  "LOCATION",
  "UNITVOLUME",
  "KEYSTROKES",
  "MANHOURS",
  "row_no",
  "LAT",
  "LON",
];

const recordFields = fields(["OPERATOR", "Operator"], ["CLIENTNAME", "ClientName"], ["LOCATION", "Location"]);
const recordChart = chart("pie", ["UNITVOLUME", "KEYSTROKES", "MANHOURS", "COST"]);
const totalsChart = (...names: string[]) => chart("pie", names, { UnitVolume: "UnitVolum" });
/**
 * The dot is part of the attribute's key, not a path into a nested object.
 */
const locationName = (attributes: Attributes) => String(attributes["merge_polygon.Name"]);

/**
 * Reads the boxes at the moment of the call, so the dates and ProjectId must be set beforehand.
 * The first of dateBoxes gives the lower bound and the second the upper, and both bounds are
 * included.
 */
function baseCondition(page: GeoPageContext) {
  const [from, to] = dateBoxes.map(({ id }) => filterDate(page.value(id)));
  return `PROJECTID=${page.ProjectId} AND STARTDATE >='${from}' AND STARTDATE <='${to}'`;
}

/**
 * Callers cannot pass an id or items: the fixed id is the one that the dialogs sweep, and the rows
 * come from the records layer. A query without a result passes on undefined rather than an empty
 * list.
 */
const loadRecords = (page: GeoPageContext, where: string, load: Omit<ClusterLoad, "id" | "items">) =>
  loadClusters(page, {
    ...load,
    id: "clusters",
    items: async (signal) =>
      (await queryLayer(page, records, { where, outFields, signal }))?.map(({ properties }) => properties),
  });

/** Draws the location polygons, and gives their names. */
async function addLocations(page: GeoPageContext, renderer: Renderer, template: PopupTemplate) {
  const sublayers = [{ path: locations, where: "1=1", renderer, template }];
  const rows = await addServiceLayer(page, { id: "locations", sublayers, opacity: 1, isBackdrop: true });
  return rows?.map(({ properties }) => String(properties.LOCATION));
}

/**
 * Gives undefined both for a query without a result and for one that matches no polygon, so the
 * caller picks its fallback: the volume edition a fixed extent, the location search an alert.
 */
async function viewOfLocations(page: GeoPageContext, names: string[]): Promise<ViewSpec | undefined> {
  const found = await queryLayer(page, locations, {
    where: isIn("LOCATION", names),
    outFields: ["LOCATION"],
  });
  return found?.length ? { extent: extentOf(found), whole: true } : undefined;
}

const showExtent_onchange = metres(-13506728.64, 3416316.66, -7597229.11, 5373104.58);
const vudazi_extent = degrees(-108.720703125, 11.337890625, -29.619140625, 64.072265625);

function initOperationalLayer(page: GeoPageContext, chosen: string[]) {
  // "All" lifts the location filter only as the sole choice. ["All"] joins to "All" and leaves the
  // date clause bare, while ["All", "Tulsa"] joins to "All,Tulsa" and goes into the location
  // condition as two names.
  const isAll = chosen.join() === "All";
  return loadRecords(
    page,
    isAll ? baseCondition(page) : `${baseCondition(page)} AND ${isIn("LOCATION", chosen)}`,
    {
      edition: clusterEditions.ClusterLayer_Tarnwick,
      pins: operatorPins,
      singleTemplate: {
        title: ({ LOCATION }) => String(LOCATION),
        fields: [...recordFields, ...fields(["MANHOURS", "Man Hours", 2], ["COST", "$ Cost", 2])],
        chart: recordChart,
      },
      view: isAll ? vudazi_extent : async () => (await viewOfLocations(page, chosen)) ?? vudazi_extent,
    },
  );
}

const volumeDialog = mainDialog(
  "Search By Date",
  "Search By Operator",
  [...dateBoxes, control("several", "topic_combobox", "Location")],
  (page) => {
    const chosen = page.chosen("topic_combobox");
    page.sweep(["clusters"]);
    page.view.meanwhile(showExtent_onchange);
    // With nothing chosen the old pins are gone and the view has moved, but no load starts.
    if (chosen.length > 0) void initOperationalLayer(page, chosen);
  },
);

const volumeTemplate: PopupTemplate = {
  title: locationName,
  size: [340, 260],
  tabs: [
    { title: "UnitVolum/Keystrokes", chart: totalsChart("UnitVolume", "KeyStrokes") },
    { title: "ManHours/Cost", chart: totalsChart("ManHours", "Cost") },
  ],
};

export const operatorVolumes: Partial<Edition> = {
  dialogs: () => [volumeDialog],
  start(page) {
    setDates(page);
    const renderer = titled(
      "Volume in percent",
      fillsByBreaks("VolumePercent", [1, 30, 60], ["#06ff37", "#f6ff06", "#ff0606"], 0.5),
    );
    const list = addLocations(page, renderer, volumeTemplate).then((names) => {
      if (names)
        page.fillList(
          "topic_combobox",
          ["All", ...names].map((name) => toOption(name)),
          ["All"],
        );
      return names;
    });
    return firstLoad(page, list, () => initOperationalLayer(page, ["All"]));
  },
};

const searchTopic = (page: GeoPageContext, where: string) =>
  loadRecords(page, where, {
    edition: clusterEditions.ClusterLayer_Vudazi,
    singleTemplate: { fields: recordFields, chart: recordChart, size: [200, 250] },
    view: () => countryView(page, 4),
  });

function search(page: GeoPageContext, where: string, zoomMeanwhile: number) {
  page.sweep(["clusters"]);
  page.view.meanwhile(countryView(page, zoomMeanwhile));
  void searchTopic(page, where);
}

/** Of the start or of the last date search, whatever has been typed into the boxes since. */
let appliedDates = "";

const operatorDialog = mainDialog(
  "Search By Operator",
  "Search By Operator",
  [control("several", "topic_combobox", "Operator")],
  (page) => {
    const chosen = page.chosen("topic_combobox");
    // An empty choice gives false and leaves the present pins alone. The clause holds the
    // operators and the project but no dates, so it also finds records outside the applied range.
    return (
      chosen.length > 0 && search(page, `${isIn("OPERATOR", chosen)} AND PROJECTID = ${page.ProjectId}`, 6)
    );
  },
  (page) => search(page, appliedDates, 4),
);

const dateDialog: FilterDialog = {
  entry: { id: "search-date", text: "Search By Date" },
  id: "search-date-container",
  title: "Search By Date",
  closeId: "close-search-date",
  controls: dateBoxes,
  go: {
    id: "date-search-go",
    run(page) {
      // Stored before the search, so that a reset of the operator dialog returns to these dates.
      appliedDates = baseCondition(page);
      search(page, appliedDates, 6);
    },
  },
};

async function selectLocation(page: GeoPageContext) {
  const name = page.value("locationSelect");
  const view = await viewOfLocations(page, [name]);
  // The choice may have changed during the await. An answer for an earlier name is dropped, so a
  // slow query cannot move the view away from the later one.
  if (name !== page.value("locationSelect")) return;
  if (view) page.view.show(view);
  else void showAlert("location not found.");
}

const locationDialog: FilterDialog = {
  entry: { id: "search-location", text: "Zoom To Location" },
  id: "search-location-container",
  title: "Zoom To Location",
  closeId: "close-search-location",
  controls: [control("dropdown", "locationSelect", "Search Location", selectLocation)],
};

const totals = ["UnitVolume", "KeyStrokes", "ManHours", "Cost"];

const totalsTemplate: PopupTemplate = {
  title: locationName,
  tabs: [
    { title: "Details", fields: totals.map((name) => ({ name, label: `${name}:` })) },
    { title: "Pie Chart", chart: totalsChart(...totals) },
  ],
};

export const operatorSearch: Partial<Edition> = {
  dialogs: () => [operatorDialog, dateDialog, locationDialog],
  start(page) {
    page.ProjectId = "110";
    page.country_name = "United States";
    setDates(page);
    // Needs the project and the dates set above, since the clause is a finished text that does not
    // follow later changes.
    appliedDates = baseCondition(page);
    const places = addLocations(page, outlines("#0f6478", 0.14), totalsTemplate).then((names = []) =>
      page.fillList("locationSelect", [
        toOption("select", "Select Location"),
        ...names.sort().map((name) => toOption(name)),
      ]),
    );
    const operators = queryLayer(page, records, { where: appliedDates, outFields: ["OPERATOR"] }).then(
      (rows) => {
        // An operator recurs in the rows of its records, and the Set keeps the first of each name.
        // Without a result the list gets no entries.
        page.fillList(
          "topic_combobox",
          [...new Set(rows?.map(({ properties }) => properties.OPERATOR))].map((name) => toOption(name)),
        );
        return rows;
      },
    );
    // The arrow reads appliedDates when it is called, not here, so it would pick up a date search
    // made in the meantime.
    return Promise.all([places, firstLoad(page, operators, () => searchTopic(page, appliedDates))]);
  },
};
