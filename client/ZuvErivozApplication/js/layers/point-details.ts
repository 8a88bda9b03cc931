import type { GeoPageContext } from "../page-context";
import { askMapConfiguration, type Body, type Operation } from "../requests";
import { degrees, metres } from "../view";
import { clusterEditions, utilityFlags } from "./cluster-editions";
import { loadClusters } from "./load-clusters";
import { verranoPins } from "./pins";
import { chart, fields } from "./templates";
import { addFeatureLayer, addFeatureLayerDunmere, churnColors } from "./zip-polygons";

const showExtent_Water = degrees(
  -98.8943338394165,
  30.263235569000244,
  -98.85571002960205,
  30.288984775543213,
);
const showExtent_Bq = metres(-12027700.81, 3200064.05, -9500998.41, 4178458.01);
const showExtent_Verrano = metres(-16290259.47, 2927119.67, -5615981.34, 6214523.39);
export const showExtent_Dunmere = metres(-8239453.03, 4949567.0, -8054781.17, 5010716.62);

const from =
  <Name extends Operation>(page: GeoPageContext, operation: Name, body: Body<Name>) =>
  (signal: AbortSignal) =>
    askMapConfiguration(page.webserviceUrl, operation, body, signal);

const projectGroupId = "-1";

export const waterCluster = (page: GeoPageContext, groupName: string) =>
  loadClusters(page, {
    id: "clusters_water",
    edition: clusterEditions.ClusterLayer_Water,
    items: from(page, "getWaterPointDetailsList", { projectId: page.ProjectId, groupName, imode: "1" }),
    attributes: { Group: "grN", IRN: "irn", Consumption: "toCon", Address: "add" },
    singleTemplate: {
      fields: fields("Group", "IRN", "Consumption", "Address", "Summary"),
      chart: chart("column", page.fieldsList),
    },
    view: showExtent_Water,
  });

const customer = { TopicName: "topic", FirstName: "frN", LastName: "laN", Address: "add" };

export const loadBqCluster = (page: GeoPageContext, topicName: string) =>
  loadClusters(page, {
    id: "clusters_bq",
    edition: clusterEditions.ClusterLayer_Bqadmin,
    items: from(page, "getBqPointDetailsList", {
      imode: "1",
      projectId: page.ProjectId,
      topicName,
      projectGroupId,
    }),
    attributes: customer,
    singleTemplate: { fields: fields("TopicName", "Summary"), chart: chart("pie", page.fieldsList) },
    view: showExtent_Bq,
  });

export const loadProfileCluster = (page: GeoPageContext, topicName: string, cluster: string) =>
  loadClusters(page, {
    id: "clusters_bq",
    edition: clusterEditions.ClusterLayer_LoadProfile,
    items: from(page, "getLoadProfileClusterPointDetailsList", {
      imode: "5",
      projectId: page.ProjectId,
      topicName,
      projectGroupId,
      cluster,
    }),
    attributes: { ...customer, Cluster: "clu" },
    singleTemplate: {
      fields: fields("TopicName", "Cluster", "Summary"),
      chart: chart("pie", page.fieldsList),
    },
    view: showExtent_Bq,
  });

const churnFields = fields(
  "CustomerNo",
  "PlanOfferType",
  ["Rate", "Rate", 3],
  "DWLNG_Type",
  ["ChurnProb", "EnergyConsumption", 3],
  ["FactortoIncreaseRisk", "FactorToIncreaseRisk", 3],
  ["FactortoDecreaseRisk", "FactorToDecreaseRisk", 3],
  "Summary",
);

export const churnAnalysisCluster = (page: GeoPageContext, churnLevel: string) =>
  Promise.all([
    loadClusters(page, {
      id: "clusters_churn",
      edition: clusterEditions.ClusterLayer_churn,
      items: from(page, "getChurnPointDetailsList", {
        imode: "3",
        projectId: page.ProjectId,
        churnLevel,
        projectGroupId,
      }),
      attributes: {
        CHURNLEVEL: "chLvl",
        CustomerNo: "cNo",
        PlanOfferType: "plTy",
        Rate: "rate",
        DWLNG_Type: "dwTy",
        ChurnProb: "chPr",
        FactortoIncreaseRisk: "faInc",
        FactortoDecreaseRisk: "faDec",
      },
      singleTemplate: {
        fields: churnFields,
        chart: { ...chart("pie", page.fieldsList), colors: churnColors },
      },
      view: showExtent_Bq,
    }),
    addFeatureLayer(page),
  ]);

export interface UtilityChoice {
  groupId: string;
  /** The cities whose customers are asked for, as the service takes them. */
  city: string;
  /** The cities whose postal areas are drawn. */
  areas: readonly string[];
}

const utilityFields = fields(
  ["ACCOUNT_NO", "AccountNo"],
  ["FIRSTNAME", "FirstName"],
  ["CUSTOMERGROUPNAME", "CustomerGroupName"],
  ["CREDITSCORE", "CreditScore"],
  ["RATEPLAN", "RatePlan"],
  ["CITY", "City"],
  ["ADDRESS1", "Address"],
  "Summary",
);

/** The thematic page has columns for the pie, and other postal areas. */
export const dunmereCluster = (
  page: GeoPageContext,
  { groupId, city, areas }: UtilityChoice,
  isThematic = false,
) =>
  Promise.all([
    loadClusters(page, {
      id: "clusters_dunmere",
      edition: clusterEditions.ClusterLayer_Dunmere,
      items: from(page, "getDunmereDataPointDetailsList", {
        projectId: page.ProjectId,
        customerGroupName: groupId,
        city,
      }),
      attributes: {
        ACCOUNT_NO: "acNo",
        FIRSTNAME: "frN",
        CUSTOMERGROUPNAME: "cusN",
        CREDITSCORE: "cre",
        CITY: "city",
        ADDRESS1: "add",
        RATEPLAN: "rplan",
        ELERT: "ele",
        DIRECTPAY: "dpay",
        BALANCEDBILLING: "bbil",
        WEBCUSTOMERFLAG: "wcuf",
      },
      singleTemplate: {
        fields: utilityFields,
        chart: chart(isThematic ? "column" : "pie", utilityFlags),
        size: [300, 400],
      },
      view: showExtent_Dunmere,
    }),
    addFeatureLayerDunmere(page, groupId, areas, isThematic),
  ]);

const leadFigures = {
  "# of Activation": "act",
  "# of Inventory": "inv",
  FixedRevenueUnits: "frev",
  RecurringRevenueUnits: "rrev",
};

const anyLead = { orderyear: "-1", devicename: "-1", leadtype: "-1", repfirm: "-1" };

export async function verranoCluster(page: GeoPageContext, filter?: Partial<typeof anyLead>) {
  const outcome = await loadClusters(page, {
    id: "Verrano",
    edition: clusterEditions.ClusterLayer_Verrano,
    distance: 30,
    pins: verranoPins,
    items: from(page, "getVerranoPointDetailsList", {
      projectId: page.ProjectId,
      imode: "1",
      ...anyLead,
      ...filter,
    }),
    attributes: { LeadType: "lea", Source: "sou", NationalAccount: "nac", ...leadFigures },
    singleTemplate: {
      fields: fields("LeadType", "Source", "NationalAccount"),
      chart: chart("pie", Object.keys(leadFigures)),
    },
    view: showExtent_Verrano,
  });
  // A later load of leads frees the lists itself.
  if (outcome === "shown" || !page.layers.has("Verrano")) page.state.set({ disabled: [] });
}
