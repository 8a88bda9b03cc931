/*
 * Shows the hourly loads of a brand's clusters in one season. The lists for the choosers and the
 * clusters are requested side by side, the latter with a fixed first choice that does not depend
 * on the lists. Clusters holds the choice as one object, which Choosers replaces on a change and
 * the cluster request takes over. The rows of the answer are grouped into boxes by clusterBoxes,
 * and each box becomes a panel with a chart.
 */
import { NativeSelect } from "@mantine/core";
import { IconFlower, IconLeaf, IconSnowflake, IconSun } from "@tabler/icons-react";
import { useEffect, useState } from "react";
import { asOperation } from "../../../common/request/answer-texts";
import { useService } from "../../../common/request/use-service";
import { contextAsNumbers, contextAsTexts } from "../../../common/signed-in/user";
import { openInnerPage } from "../../../frame/inner-page";
import { PageHeader } from "../../../frame/page-header";
import { loadCharts } from "../../../parts/chart/chart";
import { toOptions } from "../../../parts/form/options";
import { ListPage, Panel } from "../../../parts/list-page";
import { Loaded } from "../../../parts/loaded";
import { EmptyState } from "../../../parts/note";
import classes from "../customers.module.css";
import { clusterBoxes } from "./cluster-boxes";
import { colourOfSeason, LoadChart } from "./load-chart";
import own from "./loads.module.css";

const root = "restChartWsUrl";
type Choice = { id: number; name: string };

/**
 * The icons stand in the order of the season numbers 1 to 4, and each gets the colour that belongs
 * to its number. Moving an icon would give it the colour of another season.
 */
const SeasonPicture = () => (
  <div className={own.seasons} role="img" aria-label="Season">
    {[IconSnowflake, IconFlower, IconSun, IconLeaf].map((Picture, i) => (
      <Picture key={colourOfSeason(i + 1)} size={26} color={colourOfSeason(i + 1)} />
    ))}
  </div>
);

/**
 * Draws one box of clusterBoxes. The ids count differently: the ninth box has position 8 and gets
 * clusterField9, dvCluster1_8 and trChurnProfiling1, while the eight before it have no panel id. A
 * legend appears from two lines on, since a single line needs none to be told apart.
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

/** The first season and the project's first brand, so that the clusters need not wait for the lists. */
const firstChoice = { season: "1", projectGroupId: "-1" };

/**
 * The parent owns the choice. Its two keys are those of the cluster request, so renaming one here
 * would change the request as well.
 */
interface ChoosersProps {
  seasons: Choice[];
  brands: Choice[];
  chosen: typeof firstChoice;
  onChange(chosen: typeof firstChoice): void;
}

/**
 * Each list passes on a whole new choice with one key replaced. From season "1" and brand "-1",
 * picking season "3" gives season "3" and still brand "-1"; without the spread the brand would be
 * lost.
 */
const Choosers = ({ seasons, brands, chosen, onChange }: ChoosersProps) => (
  <Panel>
    <div className={own.choosers}>
      <SeasonPicture />
      <NativeSelect
        label="Season"
        data={toOptions(seasons, (row) => [row.id, row.name])}
        value={chosen.season}
        onChange={(event) => onChange({ ...chosen, season: event.currentTarget.value })}
      />
      <NativeSelect
        label="Brand"
        data={toOptions(brands, (row) => [row.id, row.name])}
        value={chosen.projectGroupId}
        onChange={(event) => onChange({ ...chosen, projectGroupId: event.currentTarget.value })}
      />
    </div>
  </Panel>
);

/**
 * Both useService calls run in the same render, before either answer is there. Moving the second
 * one into a child of Loaded would make the clusters wait for the lists.
 */
function Clusters() {
  const { projectId, clientId } = contextAsTexts();
  const lists = useService(
    root,
    "loadSeason",
    { projectId: contextAsNumbers().projectId },
    asOperation("loadSeason"),
  );
  const [chosen, setChosen] = useState(firstChoice);
  // The chosen season and brand are spread into the body under their own names, so a new choice
  // makes a new request.
  const query = useService(
    root,
    "loadClusters",
    { projectId, clientId, text: "c", ...chosen },
    asOperation("loadCharts"),
  );
  // The outer Loaded waits for the lists, the inner one for the clusters. The choosers stand
  // between the two, so they stay in place while the clusters of another choice are on their way.
  return (
    <Loaded query={lists}>
      {({ season, projectGroup }) => (
        <>
          <Choosers seasons={season} brands={projectGroup} chosen={chosen} onChange={setChosen} />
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
      )}
    </Loaded>
  );
}

function ClusterDetails() {
  // Runs after the first render and not again. The void makes the effect return undefined, as
  // React would take another return value for a cleanup function.
  useEffect(() => void loadCharts(), []);
  return (
    <>
      <PageHeader />
      <ListPage title="Cluster Details" breadcrumb={["Orvix", "Cluster Details"]}>
        <Clusters />
      </ListPage>
    </>
  );
}

openInnerPage(<ClusterDetails />, "Orvix - Cluster Details");
