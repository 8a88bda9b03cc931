/*
 * Draws one loaded board and turns what is chosen in its bar into further loads. The edited inputs
 * and group live here as state, apart from `board.asked`, and a difference between the two marks
 * the charts stale until "Go". "Go" and folding the bar load through filterInputParameterData,
 * while a new width or the `restored` signal quietly goes through refreshed. A panel that Panels
 * hands up is kept in `enlarged`, which opens the FilterWindow.
 */
import { NativeSelect } from "@mantine/core";
import { useDebouncedCallback } from "@mantine/hooks";
import { useEffect, useState } from "react";
import { restored } from "../../../common/signal";
import { text } from "../../../common/texts/labels";
import { groupOptions } from "../../../parts/form/options";
import { NotLoaded } from "../../../parts/not-loaded";
import type { useLatest } from "../use-latest";
import { DailyReport, HeaderBoxes, MapBox } from "./boxes";
import classes from "./dashboard.module.css";
import { FilterWindow } from "./filter-window";
import { FoldedInputBar } from "./input-bar";
import { dateIn, datesOf, listsOf } from "./inputs";
import { mapRowsOf, type PlacedPanel, showsDailyReport } from "./layout";
import { type Board, filterInputParameterData, isAskedWith, refreshed } from "./loading";
import { Panels } from "./panels";
import { useWidthChange } from "./use-width-change";

interface Props {
  board: Board;
  loads: ReturnType<typeof useLatest<Board>>;
  /** Another project or category type is on its way, or did not come. */
  isOutdated: boolean;
  showsGroups: boolean;
  /**
   * Called by `go` just before its load starts; a quiet refresh does not call it.
   */
  onGo(): void;
}

/** Everything below the page's heading, for one full load. */
export function BoardView({ board, loads, isOutdated, showsGroups, onGo }: Props) {
  const { frame } = board;
  const { projectId } = frame.scope;
  // useState reads its argument at mount alone, so edits outlast "Go". The inputs of a new frame
  // show up only if this view is mounted anew, and the same holds for the group below.
  const [inputs, setInputs] = useState(frame.inputs);
  const [groupId, setGroupId] = useState(board.groupId);
  const [enlarged, setEnlarged] = useState<PlacedPanel>();
  // Stays out of the way of a running load. refreshed keeps `board.key`, so the maps, whose React
  // keys contain it, are not mounted again; "Go" gives a new key and does reload them.
  const refresh = () => {
    if (!loads.isLoading && !isOutdated) void loads.run(() => refreshed(board, inputs), { isQuiet: true });
  };
  useWidthChange(useDebouncedCallback(refresh, 400));
  // Without a dependency list this subscribes again after each render, so the handler sees the
  // current board, inputs and flags instead of those of the first render.
  useEffect(() => restored.subscribe(refresh));
  // Maps and the daily report follow the frame's rows and so stay through "Go"; heading and panels
  // follow the board's rows, which "Go" loads anew.
  const maps = mapRowsOf(frame.rows);
  // In the form of a request: the group is a string there, and 31 would not equal "31" in the
  // comparison below. A list with one entry unticked and ticked again is "-1" as before, so it
  // counts as unchanged.
  const choices = { projectGroupId: String(groupId), ...datesOf(inputs), ...listsOf(inputs, "PINPUT") };
  const isChanged = !isAskedWith(board.asked, choices);
  const go = () => {
    onGo();
    void loads.run(() => filterInputParameterData(frame, groupId, inputs));
  };
  // `|| undefined` leaves the data-stale attribute out, where React would write a false as
  // "false".
  return (
    <>
      <div inert={isOutdated} className={classes.inputs}>
        <FoldedInputBar
          id="thrumwellInputDiv"
          inputs={inputs}
          onChange={setInputs}
          onGo={go}
          onFold={() => isChanged && !loads.isLoading && go()}
        >
          {showsGroups && (
            <div id="projectGroupShowDiv">
              <NativeSelect
                id="projectGroupId"
                label={text("chart_brand", "Brand:")}
                data={groupOptions(frame.groups)}
                value={groupId}
                onChange={({ target }) => setGroupId(Number(target.value))}
              />
            </div>
          )}
        </FoldedInputBar>
      </div>
      {loads.error && <NotLoaded message={loads.error} />}
      <div
        className={classes.stale}
        aria-busy={loads.isLoading}
        data-stale={Boolean(loads.error) || isChanged || undefined}
        inert={isOutdated}
      >
        <HeaderBoxes rows={board.rows} />
        {maps.length > 0 && (
          <div id="geomap-container">
            {maps.map(({ id, titleDisplay }) => (
              <MapBox
                key={`${id} ${board.key}`}
                title={titleDisplay}
                htmlName={frame.groups[0]?.htmlName ?? ""}
                projectId={projectId}
              />
            ))}
          </div>
        )}
        <Panels board={board} onEnlarge={setEnlarged} />
        {showsDailyReport(frame.rows) && (
          <DailyReport projectId={projectId} firstDate={dateIn(frame.inputs, "PINPUT2")} />
        )}
      </div>
      <FilterWindow board={board} placed={enlarged} onClose={() => setEnlarged(undefined)} />
    </>
  );
}
