/*
 * Draws a board as one section for each placed panel. placePanels turns the board's rows into
 * placements, and the title code of each placement then looks up its data in board.data, which
 * gives undefined where it has no entry. Enlarging is left to the caller through onEnlarge, while
 * a download starts right here, from board.asked and the panel.
 */
import { IconArrowsDiagonal, IconDownload } from "@tabler/icons-react";
import { memo, useMemo } from "react";
import { text } from "../../../common/texts/labels";
import { PanelChart } from "../engine/panel-chart";
import classes from "./dashboard.module.css";
import { exportGraphDataToExcel } from "./exports";
import { type PlacedPanel, placePanels } from "./layout";
import type { Board } from "./loading";

interface Props {
  board: Board;
  /**
   * Panels is memoised and compares its props by identity, so the caller has to pass the same
   * function from one draw to the next, or all panels are drawn again.
   */
  onEnlarge(placed: PlacedPanel): void;
}

function TitleBar({ board, placed, onEnlarge }: Props & { placed: PlacedPanel }) {
  const { panel, title } = placed;
  const download = text("inbox_download", "Download");
  return (
    <header>
      <button
        type="button"
        id={`flt${panel.titleCode}`}
        title={title}
        aria-label={`${text("chart_enlarge", "Enlarge and filter")}: ${title}`}
        onClick={() => onEnlarge(placed)}
      >
        <IconArrowsDiagonal size={18} />
      </button>
      <h2>{title}</h2>
      <button
        type="button"
        title={download}
        aria-label={`${download}: ${title}`}
        onClick={() => exportGraphDataToExcel(board.asked, panel)}
      >
        <IconDownload size={18} />
      </button>
    </header>
  );
}

/** Memoised: a tick in the input bar must not draw all panels again. */
export const Panels = memo(({ board, onEnlarge }: Props) => {
  // Depends on the rows alone: a new board object that carries the same rows array keeps its
  // placements.
  const panels = useMemo(() => placePanels(board.rows), [board.rows]);
  return (
    <div id="allChartContainer" className={classes.panels}>
      {panels.map((placed) => (
        <section
          key={placed.panel.id}
          id={`main${placed.panel.titleCode}`}
          className={classes.panel}
          data-columns={placed.columns}
        >
          {placed.hasTitleBar && <TitleBar board={board} placed={placed} onEnlarge={onEnlarge} />}
          <PanelChart
            // The word cloud is a page of its own, which loads once.
            key={placed.panel.chartType === "IMAGE" ? board.key : undefined}
            panel={placed.panel}
            rows={board.data.get(placed.panel.titleCode)}
            label={placed.title}
            categoryType={board.frame.scope.categoryType}
            selection={JSON.stringify(board.asked)}
          />
        </section>
      ))}
    </div>
  );
});
