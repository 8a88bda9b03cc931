/*
 * Builds the dialogs of a customer map, with a thematic layer or a cluster layer behind each go
 * button. Small factories derive a dialog's ids from one name and give its button a common course:
 * sweep the page, set an interim view, then start the layer without waiting for it. The start
 * function requests the customer groups for the lists, fills the fixed lists itself, and hands the
 * first layer to firstLoad.
 */
import { dunmereCluster } from "../layers/point-details";
import {
  clusterLocation,
  collectionDistribution,
  customerCalls,
  customerUsages,
  distributionStatus,
  programDistribution,
  programRecomandation,
} from "../layers/thematic-layers";
import type { GeoPageContext } from "../page-context";
import { showAlert, toOption } from "../requests";
import { satisfactionClause } from "../where";
import {
  chosenCustomers,
  Dunmere_onchangeTopic,
  defaultGroup,
  groupAndCities,
  loadCustomerGroups,
  resetCustomers,
} from "./customer-groups";
import {
  type Control,
  control,
  type DialogButton,
  type Edition,
  type FilterDialog,
  firstLoad,
} from "./edition";

const button = (id: string, show: DialogButton["run"]): DialogButton => ({
  id,
  // The sweep comes before the new layer is started; the other way round it could take away what
  // was just added. The load is not awaited, and run returns nothing.
  run(page) {
    page.sweep();
    page.view.meanwhile(Dunmere_onchangeTopic);
    void show(page);
  },
});

/** The ids of a view's dialog all hold its name. */
const viewDialog = (
  entryId: string,
  name: string,
  title: string,
  controls: Control[],
  show: DialogButton["run"],
): FilterDialog => ({
  entry: { id: entryId, text: title },
  id: `${name}-container`,
  title,
  closeId: `close-${name}`,
  controls,
  go: button(`${name}-search-go`, show),
});

/**
 * Derives the ids from the entry's: "collection_distribution" becomes "collection-distribution",
 * and from that "collection-distribution-container" and "collection-distribution-search-go". The
 * replacement changes the first underscore only, so an id with two would keep the second. The list
 * is read when the button runs, not when the dialog is made.
 */
const byGroup = (
  entryId: string,
  title: string,
  list: string,
  show: (page: GeoPageContext, group: string) => unknown,
) =>
  viewDialog(entryId, entryId.replace("_", "-"), title, [control("one", list, "CustomerGroupName")], (page) =>
    show(page, page.value(list)),
  );

const bussinusArray = ["200-300", "300-400", "400-500", "500-600", "600-700", "700-800", "900-1000"];
const residentialArray = ["100-200", "200-300", "300-400", "400-500", "500-600", "600-700", "700-800"];

function fillRanges(page: GeoPageContext) {
  // A value other than "Business" gets the residential ranges. Refilling puts the choice back to
  // "All", so a range of the other customer type does not stay chosen.
  const ranges = page.value("csi_distribution_combobox") === "Business" ? bussinusArray : residentialArray;
  page.fillList(
    "csi_range_combobox",
    ["All", ...ranges].map((range) => toOption(range)),
    ["All"],
  );
}

const callChoices = [
  toOption("zipcode", "Number of Calls by zip code"),
  toOption("Minutes", "Number of Calls Over 10 Minutes by zip code"),
  toOption("zipcodeHeatMap", "Number of Calls per 1000 Customers by zip code"),
  toOption("MinutesHeatMap", "Number of Calls over 10 minutes per 1000 Customers by zip code"),
];

const customerLocation: FilterDialog = {
  entry: { id: "customer-location", text: "Search By Customer Location", isHidden: true },
  id: "search-location-container",
  title: "Customer Location",
  closeId: "close-search-location",
  controls: groupAndCities("customergroup_location"),
  go: {
    id: "customer-location-search-go",
    run(page) {
      const choice = chosenCustomers(page, "customergroup_location");
      page.sweep();
      // The page has been swept by now, so an incomplete choice leaves it cleared, shows the alert
      // and returns false without a load.
      if (!choice.groupId || !choice.city) {
        void showAlert("Please Select CustomerGroupName and City");
        return false;
      }
      page.view.meanwhile(Dunmere_onchangeTopic);
      void dunmereCluster(page, choice, true);
    },
  },
  reset: button("customer-location-search-reset", (page) => dunmereCluster(page, resetCustomers, true)),
};

const byName = [
  byGroup("cluster-location", "Clusters Location", "cluster-location_combobox", clusterLocation),
  byGroup(
    "program-distribution",
    "Billing Program Distribution",
    "program_distribution_combobox",
    programDistribution,
  ),
  byGroup(
    "program-recommendation",
    "Program Recommendation",
    "program_recommendation_combobox",
    programRecomandation,
  ),
  byGroup(
    "collection_distribution",
    "Collection Distribution",
    "collection_distribution_combobox",
    collectionDistribution,
  ),
];

/**
 * Takes the entry, container and list from byGroup but replaces its button, whose id would be
 * "customer-usages-search-go". The reset draws the default group, whatever the list holds.
 */
const usage: FilterDialog = {
  ...byGroup("customer-usages", "Customer Usage", "customergroup", customerUsages),
  go: button("dunmere-search-go", (page) => customerUsages(page, page.value("customergroup"))),
  reset: button("dunmere-search-reset", (page) => customerUsages(page, defaultGroup)),
};

const survey = viewDialog(
  "csi_distribution",
  "csi-distribution",
  "JD Power Survey",
  [
    control("one", "csi_distribution_combobox", "CustomerGroupName", fillRanges),
    control("several", "csi_range_combobox", "CSI Range"),
  ],
  (page) => {
    // The type is needed twice: to choose the layer and to build the clause for the ranges.
    const type = page.value("csi_distribution_combobox");
    return distributionStatus(page, type, satisfactionClause(type, page.chosen("csi_range_combobox")));
  },
);

const calls = viewDialog(
  "customer_call",
  "customer-call",
  "Customer Calls",
  [control("one", "customer_call_combobox", "Number of Calls")],
  (page) => customerCalls(page, page.value("customer_call_combobox")),
);

export const utility: Partial<Edition> = {
  // The slices put usage between the first and second of byName, which stays one array so that the
  // ids of its lists can be gathered from it below.
  dialogs: () => [customerLocation, ...byName.slice(0, 1), usage, ...byName.slice(1), survey, calls],
  start(page) {
    const listsOfNames = byName.flatMap(({ controls }) => controls.map(({ id }) => id));
    const groups = loadCustomerGroups(page, ["customergroup", "customergroup_location"], listsOfNames);
    page.fillList("customer_call_combobox", callChoices);
    page.fillList("csi_distribution_combobox", [toOption("Business"), toOption("Residential")], ["Business"]);
    // Must follow the line above, because it reads the customer type that is chosen there.
    fillRanges(page);
    return firstLoad(page, groups, () => clusterLocation(page, "Residential"));
  },
};
