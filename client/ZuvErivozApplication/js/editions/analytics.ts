/*
 * Defines two editions for pages of clustered points. The first chooses its filter dialog and its
 * first load by project number: lead filters for 119, customer groups for 126, and a topic list
 * described by a table for the others. The second searches by a topic together with its clusters.
 * A search passes through reload, which sweeps the page and sets an interim view before loading,
 * whereas a first load waits for a list in firstLoad. Both editions apply the project alias before
 * they start anything else.
 */
import { layerConfiguration_, mapLayerBqConfig } from "../layers/layer-tree";
import {
  churnAnalysisCluster,
  dunmereCluster,
  loadBqCluster,
  loadProfileCluster,
  verranoCluster,
  waterCluster,
} from "../layers/point-details";
import type { GeoPageContext } from "../page-context";
import { askMapConfiguration, loadList, showAlert } from "../requests";
import { degrees, metres, type ViewSpec } from "../view";
import { commaList } from "../where";
import {
  chosenCustomers,
  Dunmere_onchangeTopic,
  firstCustomers,
  groupAndCities,
  loadCustomerGroups,
  resetCustomers,
} from "./customer-groups";
import { control, type Edition, type FilterDialog, firstLoad, listPair, mainDialog } from "./edition";
import { loadSocialTopics, socialTopicDialogs } from "./social-topics";

const water_extent_onchangeTopic = degrees(
  -103.853759765625,
  28.157958984375,
  -93.966064453125,
  34.749755859375,
);
const bq_extent_onchangeTopic = metres(-11087649.57, 3518656.32, -10455973.97, 3763254.81);
const verrano_extent_onchangeTopic = metres(-14284551.85, 3435884.53, -8375052.31, 5392672.46);

/** Project 114 shows the customers of 107. */
function followProjectAlias(page: GeoPageContext) {
  // The number is changed on the page itself, so whatever reads ProjectId later sees 107.
  // topicProjects has an equal row for 114, so a lookup gives the same result before and after
  // this step.
  if (Number(page.ProjectId) === 114) page.ProjectId = "107";
}

/**
 * The load is neither awaited nor returned. A button that ends here therefore gives undefined, not
 * false, and its dialog closes while the points are still loading.
 */
function reload(page: GeoPageContext, meanwhile: ViewSpec | undefined, load: () => unknown) {
  page.sweep();
  if (meanwhile) page.view.meanwhile(meanwhile);
  void load();
}

async function loadTopics(
  page: GeoPageContext,
  operation: "getBqTopicList" | "getChurnLevelList" | "getWaterGroupNameList",
  field: string,
) {
  // The water list takes an empty body; the other two operations ask with the project group "-1".
  const body = operation === "getWaterGroupNameList" ? {} : { projectGroupId: "-1" };
  const topics = await loadList(page, "topic_combobox", operation, body, { field, all: "-1" });
  // A failed list adds nothing to fieldsList, and the undefined returned below makes firstLoad
  // drop the first load.
  page.fieldsList.push(...(topics ?? []));
  return topics;
}

interface TopicProject {
  /**
   * Operation and answer field, in the order loadTopics takes them after the page, since projectOf
   * spreads this pair into its arguments.
   */
  list: [Parameters<typeof loadTopics>[1], field: string];
  load(page: GeoPageContext, topic: string): unknown;
  /** The topic of the first load and of Reset. */
  first: string;
  view: ViewSpec;
  /**
   * Reset then passes no interim view, while Go still passes the project's own.
   */
  resetKeepsView?: boolean;
}

/**
 * Projects 107, 109, 113 and 114 share the list, the loader and the view, and differ at most in
 * their first topic.
 */
const customerTopics = (first: string): TopicProject => ({
  list: ["getBqTopicList", "topic"],
  load: loadBqCluster,
  first,
  view: bq_extent_onchangeTopic,
});

const topicProjects: Record<number, TopicProject> = {
  112: {
    list: ["getWaterGroupNameList", "grN"],
    load: waterCluster,
    first: "-1",
    view: water_extent_onchangeTopic,
  },
  107: customerTopics("Fall"),
  109: customerTopics("4"),
  113: customerTopics("Winter"),
  114: customerTopics("Fall"),
  108: {
    list: ["getChurnLevelList", "chLvl"],
    load: churnAnalysisCluster,
    first: "-1",
    view: bq_extent_onchangeTopic,
    resetKeepsView: true,
  },
};

/**
 * The project may be undefined for a number the table lacks. The dialog is still built, and its
 * buttons then sweep the page without loading anything.
 */
function topicDialog(project: TopicProject | undefined): FilterDialog {
  const show = (page: GeoPageContext, topic: string, view?: ViewSpec) =>
    reload(page, view, () => project?.load(page, topic));
  const go = (page: GeoPageContext) => {
    const topic = page.value("topic_combobox");
    // Without a topic the page is swept all the same, and false keeps the dialog open for another
    // try.
    if (topic) return show(page, topic, project?.view);
    page.sweep();
    return false;
  };
  // For project 108 this loads topic "-1" and leaves the view alone; for 109 it loads topic "4"
  // and moves to the project's view.
  const reset = (page: GeoPageContext) =>
    show(page, project?.first ?? "", project?.resetKeepsView ? undefined : project?.view);
  return mainDialog(
    "Search Geo Topic",
    "Search By Topic",
    [control("one", "topic_combobox", "Topic")],
    go,
    reset,
  );
}

/**
 * Each id serves three times: as the control, as the list to fill, and as the key of the filter
 * given to verranoCluster. Renaming one changes all three.
 */
const leadLists = [
  { id: "orderyear", label: "Order year", operation: "getOrderYearList", imode: "2", field: "oryr" },
  { id: "devicename", label: "Device Name", operation: "getDeviceList", imode: "3", field: "dev" },
  { id: "leadtype", label: "Lead Type", operation: "getLeadTypeList", imode: "4", field: "lea" },
  { id: "repfirm", label: "REP Firm", operation: "getRepFirmList", imode: "5", field: "lea" },
] as const;

/** One filter applies at a time. */
const leadDialog: FilterDialog = {
  entry: { id: "search-date", text: "Search By Verrano" },
  id: "search-date-container",
  title: "Search By Verrano",
  closeId: "close-search-date",
  controls: leadLists.map(({ id, label }) =>
    control("dropdown", id, label, (page) => {
      // Choosing an order year disables devicename, leadtype and repfirm, so the request below
      // carries orderyear alone.
      page.state.set({ disabled: leadLists.map((list) => list.id).filter((other) => other !== id) });
      reload(page, verrano_extent_onchangeTopic, () => verranoCluster(page, { [id]: page.value(id) }));
    }),
  ),
  reset: {
    id: "verrano-search-reset",
    run: (page) => reload(page, verrano_extent_onchangeTopic, () => verranoCluster(page)),
  },
};

const groupDialog: FilterDialog = {
  entry: { id: "search-dunmere-group", text: "Search By Dunmere" },
  id: "search-dunmere-container",
  title: "Search By Dunmere",
  closeId: "close-search-dunmere",
  controls: groupAndCities("customergroup"),
  go: {
    id: "dunmere-search-go",
    // The group and cities are read when the button runs, not when the dialog is built, so the
    // latest choice counts.
    run: (page) =>
      reload(page, Dunmere_onchangeTopic, () => dunmereCluster(page, chosenCustomers(page, "customergroup"))),
  },
  reset: {
    id: "dunmere-search-reset",
    run: (page) => reload(page, Dunmere_onchangeTopic, () => dunmereCluster(page, resetCustomers)),
  },
};

/** What a project offers, and what it shows first. */
function projectOf(page: GeoPageContext): { dialog: FilterDialog; start(): unknown } {
  // Both dialogs and start call this, and it only describes what to do: no request goes out until
  // start runs or a control is used.
  const id = Number(page.ProjectId);
  const loadLeadLists = () =>
    leadLists.map(({ id, operation, imode, field }) =>
      loadList(page, id, operation, { imode }, { field, all: "-1" }),
    );
  if (id === 119)
    return {
      dialog: leadDialog,
      // All four lists are requested together, but the first load waits only for the last of them,
      // repfirm. The others fill in their own time.
      start: () => firstLoad(page, Promise.resolve(loadLeadLists().at(-1)), () => verranoCluster(page)),
    };
  if (id === 126)
    return {
      dialog: groupDialog,
      start: () =>
        firstLoad(page, loadCustomerGroups(page, ["customergroup"]), () =>
          dunmereCluster(page, firstCustomers),
        ),
    };
  const project = topicProjects[id];
  return {
    dialog: topicDialog(project),
    // For an unknown project this gives undefined and requests nothing.
    start: () =>
      project && firstLoad(page, loadTopics(page, ...project.list), () => project.load(page, project.first)),
  };
}

/**
 * Neither call is awaited, so a slow layer tree or topic list does not delay the first points.
 */
function startSocialMedia(page: GeoPageContext) {
  void layerConfiguration_(page, mapLayerBqConfig, 30);
  void loadSocialTopics(page);
}

export const analytics: Partial<Edition> = {
  dialogs: (page) => [projectOf(page).dialog, ...socialTopicDialogs(mapLayerBqConfig)],
  start(page) {
    // Comes before projectOf is called below, which reads ProjectId.
    followProjectAlias(page);
    startSocialMedia(page);
    return projectOf(page).start();
  },
};

const showProfiles = (page: GeoPageContext, topic: string, clusters: string) =>
  reload(page, bq_extent_onchangeTopic, () => loadProfileCluster(page, topic, clusters));

/**
 * A change of topic fills the clusters list anew. Reset ignores both lists and loads with "-1" for
 * topic and clusters.
 */
const profileDialog = mainDialog(
  "Search By Cluster",
  "Search By Clusters",
  listPair(
    control("one", "topic_combobox", "Topic", (page) =>
      loadList(
        page,
        "clusters",
        "getLoadProfileClusterList",
        { projectGroupId: "-1", topic: page.value("topic_combobox") },
        { field: "clu" },
      ),
    ),
    "clusters",
    "Clusters",
  ),
  (page) => {
    // Both parts are needed for a request. If either is empty, the page is swept and an alert
    // shown; nothing is returned, so the dialog closes.
    const [topic, clusters] = [page.value("topic_combobox"), commaList(page.chosen("clusters"))];
    if (topic && clusters) return showProfiles(page, topic, clusters);
    page.sweep();
    void showAlert("Please select Topic and Cluster");
  },
  (page) => showProfiles(page, "-1", "-1"),
);

export const loadProfiles: Partial<Edition> = {
  dialogs: () => [profileDialog, ...socialTopicDialogs(mapLayerBqConfig)],
  start(page) {
    followProjectAlias(page);
    startSocialMedia(page);
    const body = { projectId: page.ProjectId, projectGroupId: "-1", topic: "-1" };
    // Only the names are wanted for fieldsList, so no control is filled here; the clusters list
    // gets its entries once a topic is chosen. A missing answer counts as an empty one.
    const clusters = askMapConfiguration(page.webserviceUrl, "getLoadProfileClusterList", body).then(
      (found = []) => page.fieldsList.push(...found.map(({ clu }) => String(clu))),
    );
    // The two run side by side, so the profiles do not wait for the cluster names, and the order
    // in which topics and clusters reach fieldsList depends on which answer comes first.
    return Promise.all([
      clusters,
      firstLoad(page, loadTopics(page, "getBqTopicList", "topic"), () =>
        loadProfileCluster(page, "-1", "-1"),
      ),
    ]);
  },
};
