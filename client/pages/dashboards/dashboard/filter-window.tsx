/*
 * Shows one panel enlarged in a dialog, with filters that narrow it alone. On opening, the panel's
 * filter options are requested and preset from the board's request; then the chart is drawn from
 * the board's data or from a load of its own. "Go" loads again with the filters as they stand.
 * Data are kept together with the request they answer, so staleness and export go by what is
 * drawn, not by filters still being edited.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { operationFailed } from "../../../common/request/answer-texts";
import { requestContext } from "../../../common/signed-in/user";
import { DialogFrame } from "../../../parts/dialog-frame";
import { NotLoaded } from "../../../parts/not-loaded";
import { type ChartData, reshape } from "../engine/binding";
import { PanelChart } from "../engine/panel-chart";
import { request } from "../requests";
import { useLatest } from "../use-latest";
import classes from "./dashboard.module.css";
import { exportGraphData } from "./exports";
import { InputBar } from "./input-bar";
import { filtersOf, type Input, listsOf } from "./inputs";
import { exportsOnClick, type PlacedPanel } from "./layout";
import {
  type Board,
  type ChartRequest,
  filteredRequest,
  getChartDetails,
  isAskedWith,
  optionsRequest,
} from "./loading";

interface Props {
  board: Board;
  placed: PlacedPanel;
}

/**
 * A Board has both fields too, which is why the first load may simply return the board.
 */
interface Drawn {
  asked: ChartRequest;
  data: ChartData;
}

function Enlarged({ board, placed: { panel, title }, regionId }: Props & { regionId: string }) {
  const { scope } = board.frame;
  const [filters, setFilters] = useState<Input[]>([]);
  const drawn = useLatest<Drawn>();
  // Builds on the board's request each time, not on the last drawn one, so a widened filter brings
  // rows back. Lists without a filter here keep the board's value.
  const filterChart = async (chosen: Input[]) => {
    const asked = filteredRequest(board.asked, chosen);
    return { asked, data: await getChartDetails(asked) };
  };
  const openFilterChartWindow = useEffectEvent(() =>
    drawn.run(async () => {
      const { userId, languageId } = requestContext();
      // The panel is named by its `titleValue` here, while its rows in the chart data are found by
      // `titleCode`.
      const asked = {
        userId: String(userId),
        graphLocation: String(panel.titleValue),
        parameter8: languageId,
      };
      const { graphWiseData } = await request(
        "restChartWsUrl",
        "loadThrumwellInputsByGraph",
        { ...optionsRequest(scope, board.groupId), ...asked },
        { events: "loadThrumwellInput", failure: operationFailed("loadThrumwellInputsByGraph") },
      );
      // Presets follow the board: with options 3, 4 and 5, a list of "3,5" ticks 3 and 5, and "-1"
      // ticks all three. A filter with fewer than two rows is left out.
      const offered = filtersOf(reshape(graphWiseData), board.asked);
      // Set before the chart is requested, so the bar is there while a DYNAMIC panel still loads.
      setFilters(offered);
      // Only a DYNAMIC panel is requested again, with the preset filters; the others draw what the
      // board already holds.
      return panel.chartType === "DYNAMIC" ? filterChart(offered) : board;
    }),
  );
  // Runs once per mount, so a board refreshed behind the open dialog does not reset the filters.
  useEffect(() => void openFilterChartWindow(), []);
  // Until something is drawn, the board's request stands in for the comparison.
  const { asked } = drawn.value ?? board;
  // Lists without a filter are filled from `asked` itself and so cannot count as changed.
  // Unticking one of three entries turns "-1" into the two that are left, which marks the chart
  // stale until "Go".
  const isStale = Boolean(drawn.error) || !isAskedWith(asked, listsOf(filters, "FILTER", asked));
  return (
    <div className={classes.enlarged}>
      <InputBar
        id="filterChartInputDiv"
        inputs={filters}
        onChange={setFilters}
        onGo={() => drawn.run(() => filterChart(filters))}
      />
      {drawn.error && <NotLoaded message={drawn.error} />}
      <div aria-busy={drawn.isLoading} className={classes.stale} data-stale={isStale || undefined}>
        {drawn.value && (
          <PanelChart
            id={regionId}
            panel={panel}
            rows={drawn.value.data.get(panel.titleCode)}
            label={title}
            isMaximised
            categoryType={scope.categoryType}
            selection={JSON.stringify(board.asked)}
            onSelect={() =>
              drawn.value && exportsOnClick(board.rows) && exportGraphData(drawn.value.asked, panel)
            }
          />
        )}
      </div>
    </div>
  );
}

/** One panel, large and with filters of its own. They start with what the board shows, and are forgotten with it. */
export function FilterWindow({
  placed,
  onClose,
  ...rest
}: Omit<Props, "placed"> & { placed?: PlacedPanel; onClose(): void }) {
  const isPivot = placed?.panel.defaultGraphType === "PIVOT";
  // Enlarged exists only while a panel is placed; closing unmounts it and so drops its filters and
  // data.
  return (
    <DialogFrame
      id={isPivot ? "maximisePivotTable" : "maximiseModal"}
      titleId={isPivot ? "maximiseTitle" : "filterTitle"}
      title={placed?.title}
      size="lg"
      opened={Boolean(placed)}
      onClose={onClose}
    >
      {placed && <Enlarged {...rest} placed={placed} regionId={isPivot ? "dvPivot" : "filterGraphRegion"} />}
    </DialogFrame>
  );
}
