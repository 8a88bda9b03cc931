/*
 * Shows a range of months as a slider with two thumbs and can play it forward in time. The page
 * owns the thumbs: playing and letting go both call page.setTimeSlider, and the new thumbs come
 * back through the slider prop. Playing is a chain of single timeouts, in which each step changes
 * the thumbs and so makes the effect set the next one.
 */
import { RangeSlider } from "@mantine/core";
import { useElementSize } from "@mantine/hooks";
import { IconPlayerPauseFilled, IconPlayerPlayFilled } from "@tabler/icons-react";
import { useEffect, useState } from "react";
import { IconButton } from "../../../parts/icon-button";
import { labelledStops, monthLabel } from "../layers/months";
import type { GeoPageContext } from "../page-context";
import type { TimeSlider } from "../page-state";
import classes from "./map.module.css";

/**
 * Milliseconds between two steps while playing.
 */
const thumbMovingRate = 500;
/**
 * Pixels reserved for each month label: a track 680 wide has room for 10.
 */
const labelWidth = 68;

export function TimeSliderView({
  page,
  slider: { stops, thumbs },
}: {
  page: GeoPageContext;
  slider: TimeSlider;
}) {
  const [isPlaying, setPlaying] = useState(false);
  /** The map follows when a thumb is let go. */
  const [dragged, setDragged] = useState<TimeSlider["thumbs"]>();
  const { ref, width } = useElementSize();
  // Thumbs are indexes into stops. While a thumb is dragged, its own position wins over the one
  // that the page holds.
  const [from, to] = dragged ?? thumbs;
  const last = stops.length - 1;
  const label = (stop: number) => monthLabel(stops[stop] ?? 0);

  useEffect(() => {
    if (!isPlaying) return;
    // Playing ends by itself once the later thumb has reached the last stop.
    if (to >= last) return setPlaying(false);
    const timer = setTimeout(
      () => page.setTimeSlider({ stops, thumbs: [from + 1, to + 1] }),
      thumbMovingRate,
    );
    // Pausing, dragging or unmounting cancels the step still waiting, so the thumbs do not jump
    // afterwards.
    return () => clearTimeout(timer);
  }, [page, stops, isPlaying, from, to, last]);

  // Pressed at the end, play starts over with the same span: with the last stop at 5, [3, 5]
  // becomes [0, 2]. The whole period [0, 5] becomes [0, 1].
  const play = () => {
    // The whole period has nowhere to go, so it plays month by month.
    if (!isPlaying && to >= last) page.setTimeSlider({ stops, thumbs: [0, from === 0 ? 1 : to - from] });
    setPlaying(!isPlaying);
  };

  return (
    <div id="timeSlider" className={classes.slider}>
      <IconButton
        icon={isPlaying ? IconPlayerPauseFilled : IconPlayerPlayFilled}
        label={isPlaying ? "Pause" : "Play"}
        onClick={play}
      />
      <span id="timeExtent">
        <span>{label(from)} –</span> <span>{label(to)}</span>
      </span>
      <div ref={ref}>
        <RangeSlider
          size="sm"
          thumbSize={18}
          min={0}
          max={last}
          minRange={1}
          value={[from, to]}
          onChange={(moved) => {
            // Touching a thumb stops playing, so that a step does not move the range under the
            // pointer.
            setPlaying(false);
            setDragged(moved);
          }}
          onChangeEnd={(moved) => {
            // Hands control back to the page's thumbs, which the next line sets to where the drag
            // ended.
            setDragged(undefined);
            page.setTimeSlider({ stops, thumbs: moved });
          }}
          label={null}
          marks={labelledStops(stops.length, width / labelWidth).map((stop) => ({
            value: stop,
            label: label(stop),
          }))}
          thumbFromLabel="From month"
          thumbToLabel="To month"
          classNames={{ markLabel: classes.month }}
        />
      </div>
    </div>
  );
}
