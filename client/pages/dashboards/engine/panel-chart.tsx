import { lazy, Suspense, useMemo } from "react";
import {
  isGraphType,
  maxShownDays,
  orEmpty,
  pageSandbox,
  panelFolder,
  wordCloudPage,
} from "../../../../contract/panels";
import { picturesPath } from "../../../../contract/roots";
import { currentUser } from "../../../common/signed-in/user";
import { session } from "../../../common/stores";
import { text } from "../../../common/texts/labels";
import { Note } from "../../../parts/note";
import { bindGraphData, hasNoDataMarker, type Rows } from "./binding";
import classes from "./engine.module.css";
import { Grid } from "./grid";
import { kinds } from "./kinds";
import { Gauges, SeriesChart } from "./series-chart";
import { type PanelSettings, seriesSettings } from "./settings";

const tables = () => import("./tables");
const PropertyGrid = lazy(async () => ({ default: (await tables()).PropertyGrid }));
const Tree = lazy(async () => ({ default: (await tables()).Tree }));
const Pivot = lazy(async () => ({ default: (await import("./pivot")).Pivot }));

interface Props {
  /** A row of the page's configuration. */
  panel: PanelSettings;
  /** The rows of its code in `reshape(graphWiseData)`. The same ones at each render. */
  rows: Rows | undefined;
  /** What it shows, for screen readers. */
  label: string;
  /** Of the element that is drawn into; the panel's code by default. */
  id?: string;
  isMaximised?: boolean;
  /** "Positive", "Negative" or "-1": picks the palette. */
  categoryType?: string;
  /** What the word cloud asks for: the chart request, as JSON. */
  selection?: string;
  /** A click on a bar, point or slice. */
  onSelect?(category: string): void;
}

const NoData = () => <p className={classes.empty}>{text("default_norecordsfount", "No Records Found")}</p>;

/** In the row's own folder: the session's `tavrelImagePath` stays that of the first project after a switch. */
function fileAddress({ projectId = 0, projectGroupId = 0, imageFileName }: PanelSettings) {
  const folder = panelFolder(currentUser().clientId, projectId, projectGroupId);
  return `${session.get("rootUrl")}${picturesPath}${folder}${encodeURIComponent(orEmpty(imageFileName))}`;
}

/** The chart kinds IMAGE and HTML. */
function Embedded({ panel, label, selection }: Props) {
  const isCloud = panel.chartType === "IMAGE" && panel.defaultGraphType === "WORDCLOUD";
  if (panel.chartType === "IMAGE" && !isCloud && !/^(PCHRT|RCHA?RT)/.test(panel.titleCode)) return null;
  if (!isCloud && !orEmpty(panel.imageFileName)) return <NoData />;
  const address = isCloud ? `${session.get("rootUrl")}${picturesPath}${wordCloudPage}` : fileAddress(panel);
  return (
    <div className={classes.canvas}>
      {isCloud ? (
        <iframe key={selection} title={label} src={address} data-selection={selection} />
      ) : panel.chartType === "HTML" ? (
        <iframe title={label} src={address} sandbox={pageSandbox} />
      ) : (
        <img src={address} alt={orEmpty(panel.alternateTitleName) || label} />
      )}
    </div>
  );
}

function FromData({
  panel,
  rows,
  label,
  id,
  isMaximised,
  categoryType,
  onSelect,
  height,
}: Props & { height: number }) {
  const type = orEmpty(panel.defaultGraphType);
  const bound = useMemo(() => bindGraphData(rows ?? [], type), [rows, type]);
  const settings = useMemo(() => seriesSettings(panel, bound, categoryType), [panel, bound, categoryType]);
  const kind = isGraphType(type) ? kinds[type] : undefined;
  const stops = kind?.stops || type === "GRID" || type === "TREE";
  if (rows && stops && hasNoDataMarker(rows)) return <NoData />;
  if (type === "GRID")
    return <Grid rows={rows ?? []} label={label} legendTitle={orEmpty(panel.titleDisplay)} />;
  if (!rows?.length) return <NoData />;
  if (type === "TREE") return <Tree rows={rows} label={label} height={height} />;
  if (type === "GAUGE") return <Gauges bound={bound} />;
  // A filter can change the headings, and a layout of fields that are gone would count nothing.
  if (type === "PIVOT")
    return <Pivot key={rows[0]?.map(({ columnName }) => columnName).join()} rows={rows} label={label} />;
  if (type === "PROPERTYGRID")
    return isMaximised ? (
      <PropertyGrid id="propertyGridGraphRegion" rows={rows} label={label} height={350} />
    ) : (
      <PropertyGrid rows={rows} label={label} height={height} />
    );
  return (
    kind && (
      <SeriesChart
        placeId={id ?? panel.titleCode}
        label={label}
        kind={kind}
        bound={bound}
        settings={settings}
        onSelect={onSelect}
      />
    )
  );
}

/** Draws one configured panel, whatever its chart kind and graph type. */
export function PanelChart(props: Props) {
  const { panel, id = panel.titleCode, isMaximised } = props;
  const height = isMaximised
    ? Math.max(320, Math.min(560, innerHeight - (innerWidth < 600 ? 330 : 260)))
    : (panel.showHeight ?? 280);
  const isEmbedded = panel.chartType === "IMAGE" || panel.chartType === "HTML";
  const isGrid = !isEmbedded && panel.defaultGraphType === "GRID";
  return (
    <div id={id} className={classes.place} style={{ minHeight: isGrid ? undefined : height }}>
      <Suspense fallback={<div aria-busy="true" />}>
        {isEmbedded ? (
          <Embedded {...props} />
        ) : (
          orEmpty(panel.chartType) && <FromData key={panel.defaultGraphType} {...props} height={height} />
        )}
      </Suspense>
      {!isEmbedded && panel.procedureName === "categoryByDay" && (
        <Note>
          {text(
            "chart_lastDays",
            "Shows at most the last {count} days of the period. The download has all of them.",
            { count: maxShownDays },
          )}
        </Note>
      )}
    </div>
  );
}
