/*
 * Maps each page name to its edition: the basemap, first view, popup size, dialogs and start
 * function. Pages that look alike share a base object, and the behaviour from the neighbouring
 * modules is spread over it. Nothing is loaded here until a start function is called.
 */
import type { MapPage } from "../../../../contract/map-services";
import { mapLayerConfig, startTree } from "../layers/layer-tree";
import type { Size } from "../page-state";
import { centred, metres } from "../view";
import { analytics, loadProfiles } from "./analytics";
import { applicants, bookings } from "./bookings";
import type { Edition } from "./edition";
import { facilities, mortgages, motorIncidents, offices } from "./locations";
import { operatorSearch, operatorVolumes } from "./operators";
import { loadSocialTopics, socialTopicDialogs } from "./social-topics";
import { utility } from "./utility";

const square: Size = [275, 275];
const tall: Size = [300, 400];

/**
 * The const assertion keeps "streets" a literal type, so after the spread it can still be checked
 * against a union of names.
 */
const brelton = {
  basemap: "streets",
  view: centred(-90.94, 38.646, 3),
  logoHeight: 40,
  popupSize: square,
} as const;
const britain = {
  basemap: "streets",
  view: centred(-1.6, 53, 4),
  logoHeight: 21,
  popupSize: square,
  treeMenu: "Data Layer",
} as const;
const world = {
  basemap: "satellite",
  view: metres(-15644519.45, -3400560.11, 20634328.66, 12253743.28),
  logoHeight: 21,
  wheelZoom: false,
} as const;

/**
 * Later keys and spreads win: "gray" in Dunmere_Brelton replaces the "streets" of brelton, and an
 * edition spread last could override both. The satisfies check demands an entry for each MapPage
 * yet keeps the exact type of every entry.
 */
export const editions = {
  Brelton: { ...brelton, treeMenu: "Social Media", ...analytics },
  LoadProfile: { ...brelton, treeMenu: "Social Media", ...loadProfiles },
  Dunmere_Brelton: { ...brelton, basemap: "gray", ...utility },
  ZdDashboard: {
    basemap: "streets",
    view: centred(-100.4589, 37.3535, 4),
    logoHeight: 21,
    popupSize: square,
    zoomToPoint: 8,
    treeMenu: "Data Layer",
    ...operatorVolumes,
  },
  ZuvErivoz: {
    basemap: "streets",
    view: centred(-100.4589, 37.3535, 3),
    popupSize: square,
    isLegacy: true,
    ...operatorSearch,
  },
  Pallisk: { ...britain, zoomToPoint: 18, ...bookings },
  fenmoor: { ...britain, zoomToPoint: 10, ...applicants },
  Glimmra: {
    basemap: "streets",
    view: centred(15.27, 62.011002, 4),
    popupSize: square,
    treeMenu: "Data Layer",
    // Its menu has no entries for the topic dialogs.
    dialogs: () => socialTopicDialogs(mapLayerConfig).map((dialog) => ({ ...dialog, entry: undefined })),
    // Starts the tree with the same mapLayerConfig that the dialogs are built for, so a topic
    // search rebuilds this tree. Both loads run side by side, and a rejection of either rejects
    // the whole.
    start: (page) => Promise.all([startTree(page, mapLayerConfig, 34), loadSocialTopics(page)]),
  },
  FacilityLocation: {
    basemap: "satellite",
    view: metres(-23266208.42, -4853475.14, 23344479.93, 10800828.25),
    logoHeight: 21,
    zoomToPoint: 18,
    locksPageZoom: true,
    start: facilities,
  },
  Mortgage: {
    basemap: "topo",
    view: metres(-13200953.65, 4027956.38, -13177869.67, 4035600.09),
    popupSize: tall,
    zoomToPoint: 18,
    start: mortgages,
  },
  MotorInsuranceUK: {
    basemap: "topo",
    view: metres(-1651376.01, 6459112.51, 1261792.02, 7437506.47),
    popupSize: tall,
    zoomToPoint: 18,
    start: motorIncidents,
  },
  WyqLocation: { ...world, start: offices },
  defaultGeoMap: { ...world, ignoresUpright: true },
} satisfies Record<MapPage, Edition>;
