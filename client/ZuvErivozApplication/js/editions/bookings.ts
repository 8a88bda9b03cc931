/*
 * Defines two editions that show clustered points, with fields and a chart for a single one:
 * bookings by site and dates, and applicants by CJV and course. Both begin with a default
 * selection and offer a dialog whose searches sweep the page, move to an interim view and load the
 * clusters again. The bookings must wait for the layer tree, on the first load as on a search,
 * because its tick would take them off the map. The first load of applicants waits for the CJV
 * list alone.
 */
import { layerPath } from "../../../../contract/map-services";
import { socialReturnPath } from "../../../../contract/roots";
import { bookingFlags, clusterEditions } from "../layers/cluster-editions";
import {
  dataLayerIds,
  layerConfiguration_,
  mapLayerFmConfig,
  mapLayerPalliskConfig,
  startTree,
} from "../layers/layer-tree";
import { loadClusters } from "../layers/load-clusters";
import { addServiceLayer } from "../layers/service-layer";
import { outlines } from "../layers/symbols";
import { chart, fields } from "../layers/templates";
import type { GeoPageContext } from "../page-context";
import type { Size } from "../page-state";
import { askMapConfiguration, countryView, loadList, showAlert } from "../requests";
import { metres } from "../view";
import { commaList, filterDate } from "../where";
import { control, dateBoxes, type Edition, firstLoad, listPair, mainDialog, setDates } from "./edition";
import { loadSocialTopics, socialTopicDialogs } from "./social-topics";

/** "All" alone is "-1"; empty where nothing is chosen. */
const choiceOf = (page: GeoPageContext, list: string) => commaList(page.chosen(list)).replace(/^All,$/, "-1");

/**
 * The "All" entry works together with choiceOf: chosen alone it becomes "-1", while "All" beside
 * other entries is passed on as part of the list.
 */
const allAnd = (field: string) => ({ field, all: "All", ifAbsent: "countAsEmpty" }) as const;

/**
 * The site of the first load and of Reset.
 */
const vSiteName = "Gloucester";
const locationNode = 33;

interface BookingSearch {
  siteName: string;
  fromDate: string;
  toDate: string;
}

/** Shows the bookings of some sites, and ends on the page's country. */
function searchTopic(page: GeoPageContext, search: BookingSearch, zoom = 7, size: Size = [200, 250]) {
  const body = { projectId: page.ProjectId, ...search, imode: "3" };
  // The bookings are asked from a path under the page's root, not from webserviceUrl as the
  // applicants are.
  const bookingWsUrl = page.rootUrl + socialReturnPath;
  return loadClusters(page, {
    id: "clusters",
    edition: clusterEditions.ClusterLayer_pallisk,
    // The signal comes from loadClusters and is passed to the request, so that aborting the load
    // can reach it.
    items: (signal) => askMapConfiguration(bookingWsUrl, "getPalliskPointDetailsList", body, signal),
    attributes: {
      FIRSTNAME: "firstName",
      LASTNAME: "lastName",
      POSTCODE: "postCode",
      BOOKINGVALUE: "totalBookingValue",
      PARTYSIZE10: "partySize10",
      NOTBOOKEDFOR3MONTHS: "notBookFor3Moth",
      TOP10PERCENTILE: "top10Percentile",
      BOOKINGPER1MONTH: "bookingPer1Month",
    },
    singleTemplate: {
      fields: fields(
        ["FIRSTNAME", "FirstName:"],
        ["LASTNAME", "LastName:"],
        ["POSTCODE", "Address:"],
        ["BOOKINGVALUE", "BookingValue:", 2],
        "Summary",
      ),
      chart: chart("pie", Object.values(bookingFlags)),
      size,
    },
    // A function, so the country's view is worked out when loadClusters asks for it and not when
    // the search begins.
    view: () => countryView(page, zoom),
  });
}

function palliskPointDetails(page: GeoPageContext, siteName: string, separator: "/" | "-") {
  // Relies on dateBoxes holding the start date first and the end date second. The first load
  // writes the dates with "/", a search with "-".
  const [fromDate = "", toDate = ""] = dateBoxes.map(({ id }) => filterDate(page.value(id), separator));
  return searchTopic(page, { siteName, fromDate, toDate }, 8, [270, 320]);
}

/** The tree's tick takes every layer off the map, so the bookings are loaded after it. */
function showSites(page: GeoPageContext, sites: string) {
  page.sweep(dataLayerIds(page).filter((id) => id !== "locationLayer"));
  // firstLoad goes on only if its promise gives something truthy, so the tree's own result is
  // replaced by true. The tree is renewed before the sites are checked, and so also when only the
  // alert follows.
  const tree = layerConfiguration_(page, mapLayerPalliskConfig, locationNode).then(() => true);
  if (!sites) return void showAlert("Please select site name");
  // The interim view uses level 9; palliskPointDetails then ends on the country at level 8.
  page.view.meanwhile(countryView(page, 9));
  void page.whileWaiting(firstLoad(page, tree, () => palliskPointDetails(page, sites, "-")));
}

const siteDialog = mainDialog(
  "Search By Operator",
  "Search By Operator",
  [control("several", "topic_combobox", "Operator"), ...dateBoxes],
  (page) => showSites(page, choiceOf(page, "topic_combobox")),
  (page) => showSites(page, vSiteName),
);

export const bookings: Partial<Edition> = {
  // Reset goes back to the default site but still reads both date boxes, hence the flag.
  dialogs: () => [{ ...siteDialog, resetReadsDates: true }, ...socialTopicDialogs(mapLayerPalliskConfig)],
  start(page) {
    // Must come before the first load, which reads its range from these boxes.
    setDates(page, "2014-06-01");
    const tree = startTree(page, mapLayerPalliskConfig, locationNode);
    const sites = loadList(page, "topic_combobox", "getPalliskSiteNameList", {}, allAnd("siteName"));
    void loadSocialTopics(page);
    // The tree and the sites are requested together and both awaited. The value that counts is
    // that of the sites: if that list fails, no bookings are loaded.
    return firstLoad(
      page,
      tree.then(() => sites),
      () => palliskPointDetails(page, vSiteName, "/"),
    );
  },
};

const world_extent = metres(-13777787.26, -77204.35, 9860210.86, 7749947.34);
/**
 * The interim view of a search, narrower than world_extent, which fenmoorPointDetails hands to
 * loadClusters as the view of the loaded points.
 */
const world_extent_onchangeTopic = metres(-10324056.58, 5294178.5, 1494942.49, 9207754.35);
const stages = ["Admin", "Marketing", "No stage recorded", "Not started", "Stage 1", "Stage 2", "Stage 3"];

/**
 * The defaults serve the first load and Reset, which give neither CJV nor course.
 */
const fenmoorPointDetails = (page: GeoPageContext, cjv = "1/1", course = "-1") =>
  loadClusters(page, {
    id: "clusters",
    edition: clusterEditions.ClusterLayer_Fm,
    items: (signal) =>
      askMapConfiguration(
        page.webserviceUrl,
        "getFenmoorDataPointDetailsList",
        { projectId: page.ProjectId, cjv, course },
        signal,
      ),
    attributes: { UID: "uid", STAGE: "stg", COURSE: "cou", PRIORITY: "pri", STUDYSTARTTIMEFRAME: "dat" },
    singleTemplate: {
      fields: fields(
        ["UID", "UID:"],
        ["STAGE", "Stage:"],
        ["COURSE", "Course:"],
        ["PRIORITY", "Priority:", 2],
        ["STUDYSTARTTIMEFRAME", "StartDate:", 2],
        "Summary",
      ),
      chart: chart("bar", stages),
      size: [270, 325],
    },
    view: world_extent,
  });

function showApplicants(page: GeoPageContext, cjv?: string, course?: string) {
  page.sweep(dataLayerIds(page));
  // Compared with the empty text on purpose: undefined comes from Reset and must pass, so that the
  // defaults of fenmoorPointDetails apply. An empty text means that nothing was chosen in that
  // list, and the page has been swept by then.
  if (cjv === "" || course === "") return void showAlert("Please select CJV and Course");
  page.view.meanwhile(world_extent_onchangeTopic);
  void fenmoorPointDetails(page, cjv, course);
}

const getCourseList = (page: GeoPageContext) =>
  loadList(
    page,
    "topic_combobox1",
    "getFenmoorCourseList",
    { cjv: commaList(page.chosen("topic_combobox")) },
    allAnd("cou"),
  );

/**
 * Each change of the CJV choice requests the courses again, so the second list follows the first.
 */
const cjvDialog = mainDialog(
  "Search By CVJ",
  "Search By CVJ",
  listPair(control("several", "topic_combobox", "CJV", getCourseList), "topic_combobox1", "Course"),
  (page) => showApplicants(page, choiceOf(page, "topic_combobox"), choiceOf(page, "topic_combobox1")),
  (page) => showApplicants(page),
);

export const applicants: Partial<Edition> = {
  dialogs: () => [cjvDialog, ...socialTopicDialogs(mapLayerFmConfig)],
  start(page) {
    const boundary = {
      path: layerPath("worldBoundary"),
      where: "1=1",
      outFields: ["NAME"],
      renderer: outlines("#7a66a8", 0.04),
    };
    // Its outlines are too coarse for the nearer levels, where the basemap has the borders.
    void addServiceLayer(page, { id: "worldBoundary", sublayers: [boundary], isBackdrop: true, maxZoom: 4 });
    void startTree(page, mapLayerFmConfig, 0);
    const cjvs = loadList(page, "topic_combobox", "getFenmoorCjvList", {}, allAnd("cjv"));
    void loadSocialTopics(page);
    return firstLoad(page, cjvs, () => fenmoorPointDetails(page));
  },
};
