/*
 * Shows the hourly loads of a brand's clusters in one season. The lists of seasons and brands are
 * requested first, and Clusters is rendered from their answer, so its two choices can start at the
 * first entry of each list. The choices go into the cluster request. Its rows pass through
 * clusterBoxes, which gathers them by cluster name, and each resulting box is drawn as a panel
 * with one chart.
 */
import { NativeSelect } from "@mantine/core";
import { IconFlower, IconLeaf, IconSnowflake, IconSun } from "@tabler/icons-react";
import { useEffect, useState } from "react";
import { asOperation } from "../../common/request/answer-texts";
import { useService } from "../../common/request/use-service";
import { contextAsNumbers, contextAsTexts } from "../../common/user";
import { openInnerPage } from "../../frame/inner-page";
import { PageHeader } from "../../frame/page-header";
import { loadCharts } from "../../parts/chart/chart";
import { toOptions } from "../../parts/form/options";
import { ListPage, Panel } from "../../parts/list-page";
import { Loaded } from "../../parts/loaded";
import { EmptyState } from "../../parts/note";
import { clusterBoxes } from "./cluster-boxes";
import classes from "./customers.module.css";
import { colourOfSeason, LoadChart } from "./load-chart";
import own from "./loads.module.css";

const root = "restChartWsUrl";
type Choice = { id: number; name: string };

/**
 * Season numbers start at 1 and the array index at 0, hence i + 1. The order of the icons
 * therefore matters: the snowflake gets the colour of season 1 and the leaf that of season 4.
 */
const SeasonPicture = () => (
  <div className={own.seasons} role="img" aria-label="Season">
    {[IconSnowflake, IconFlower, IconSun, IconLeaf].map((Picture, i) => (
      <Picture key={colourOfSeason(i + 1)} size={26} color={colourOfSeason(i + 1)} />
    ))}
  </div>
);

/**
 * The element ids come from the zero-based position, with different offsets. Position 8 gives the
 * title clusterField9, the chart holder dvCluster1_8 and the panel trChurnProfiling1; positions 0
 * to 7 leave the panel without an id. A percentage of 0 or none is left out of the title.
 */
function ClusterBox({
  position,
  name,
  percentage,
  lines,
}: ReturnType<typeof clusterBoxes>[number] & { position: number }) {
  const title = (
    <span id={`clusterField${position + 1}`}>
      {name}
      {percentage ? <span className={own.percentage}> &nbsp; {percentage}%</span> : null}
    </span>
  );
  return (
    <Panel id={position >= 8 ? `trChurnProfiling${position - 7}` : undefined} title={title}>
      <div id={`dvCluster1_${position}`}>
        <LoadChart
          label={`Load by hour of ${name}`}
          lines={lines}
          hasLegend={lines.length > 1}
          leastTop={1}
        />
      </div>
    </Panel>
  );
}

const noClusters = (
  <Panel>
    <EmptyState>This brand has no clusters in this season.</EmptyState>
  </Panel>
);

/**
 * Both choices are read from the lists on the first render only, as useState ignores its argument
 * later on. With an empty brand list projectGroupId is "", and the request then gets undefined in
 * place of a body.
 */
function Clusters({ seasons, brands }: { seasons: Choice[]; brands: Choice[] }) {
  const { projectId, clientId } = contextAsTexts();
  const [season, setSeason] = useState(String(seasons[0]?.id));
  const [projectGroupId, setBrand] = useState(String(brands[0]?.id ?? ""));
  const query = useService(
    root,
    "loadClusters",
    projectGroupId ? { projectId, clientId, season, text: "c", projectGroupId } : undefined,
    asOperation("loadCharts"),
  );
  return (
    <>
      <Panel>
        <div className={own.choosers}>
          <SeasonPicture />
          <NativeSelect
            label="Season"
            data={toOptions(seasons, (row) => [row.id, row.name])}
            value={season}
            onChange={(event) => setSeason(event.currentTarget.value)}
          />
          <NativeSelect
            label="Brand"
            data={toOptions(brands, (row) => [row.id, row.name])}
            value={projectGroupId}
            onChange={(event) => setBrand(event.currentTarget.value)}
          />
        </div>
      </Panel>
      <Loaded query={query}>
        {({ clusters }) =>
          clusters.length === 0 ? (
            noClusters
          ) : (
            <div className={classes.halves}>
              {clusterBoxes(clusters).map((box, position) => (
                <ClusterBox key={box.name} position={position} {...box} />
              ))}
            </div>
          )
        }
      </Loaded>
    </>
  );
}

/**
 * Clusters must stay inside Loaded: mounted before the lists are there, it would fix its first
 * choices without any entries to take them from.
 */
function ClusterDetails() {
  const lists = useService(
    root,
    "loadSeason",
    { projectId: contextAsNumbers().projectId },
    asOperation("loadSeason"),
  );
  // An effect may return nothing but a cleanup function, so void drops the promise of loadCharts.
  // The empty dependency list keeps later renders from calling it again.
  useEffect(() => void loadCharts(), []);
  return (
    <>
      <PageHeader />
      <ListPage title="Cluster Details" breadcrumb={["Orvix", "Cluster Details"]}>
        <Loaded query={lists}>
          {({ season, projectGroup }) => <Clusters seasons={season} brands={projectGroup} />}
        </Loaded>
      </ListPage>
    </>
  );
}

openInnerPage(<ClusterDetails />, "Orvix - Cluster Details");
