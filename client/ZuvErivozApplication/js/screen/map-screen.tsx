/*
 * Lays out the whole map page: toolbar, map, legend, logo, utilities pane, time slider, popup and
 * filter dialogs. The parts share the page context, and most of them follow its state for
 * themselves. MapScreen itself holds only which dialog and which pane are open; the toolbar sets
 * these, and the close callbacks reset them. MapArea ties the OpenLayers map to its element and
 * handles the keys.
 */
import { Loader } from "@mantine/core";
import { lazy, Suspense, useEffect, useMemo, useRef, useState } from "react";
import { featureWalk } from "../create-map";
import type { Edition, FilterDialog } from "../editions/edition";
import type { GeoPageContext } from "../page-context";
import { ClientLogo } from "./client-logo";
import { FilterDialogView } from "./filter-dialog";
import { Legend } from "./legend";
import classes from "./map.module.css";
import { MapPopup } from "./popup";
import { TimeSliderView } from "./time-slider";
import { Toolbar } from "./toolbar";
import { usePageState } from "./use-page-state";

/**
 * The utilities are loaded when a pane is first opened; the Suspense below shows nothing in the
 * meantime.
 */
const Utilities = lazy(() => import("./utilities"));

interface Props {
  page: GeoPageContext;
  edition: Edition;
  dialogs?: FilterDialog[];
}

function MapArea({ page }: { page: GeoPageContext }) {
  const { layers, waits, tool } = usePageState(page);
  const element = useRef<HTMLDivElement>(null);
  // Kept for as long as the page is the same. A new function at each render would make the effect
  // below run again each time, as it depends on openNext.
  const openNext = useMemo(() => featureWalk(page), [page]);
  // Busy while anything on the page is waited for or at least one layer is loading.
  const isLoading = waits > 0 || layers.some((layer) => layer.isLoading);
  useEffect(() => {
    // The map exists before this component, and the element only after the first render, so the
    // two are joined in an effect.
    page.map.setTarget(element.current ?? undefined);
    const onKey = (event: KeyboardEvent) => {
      // While a dialog is open, Escape belongs to it, and the popup stays.
      if (event.key === "Escape" && !document.querySelector("dialog[open]")) page.closePopup();
      // Enter counts only when the map element itself has the focus, so buttons and fields
      // elsewhere keep their own use of the key.
      if (event.key !== "Enter" || event.target !== element.current) return;
      // Or the same key would press the button of an alert that it has opened.
      event.preventDefault();
      openNext();
    };
    document.addEventListener("keydown", onKey);
    // The listener sits on the document and would outlive the component, or be doubled when the
    // effect runs again, if it were not removed.
    return () => document.removeEventListener("keydown", onKey);
  }, [page, openNext]);
  return (
    <>
      <div
        ref={element}
        id="map"
        className={classes.map}
        role="application"
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the map is moved and opened by keys.
        tabIndex={0}
        aria-label="Map. Arrow keys move it, plus and minus zoom, and Enter opens the next pin or area."
        aria-busy={isLoading}
        data-tool={tool}
        data-locked={layers.some((layer) => layer.isLoading && layer.locksMap) || undefined}
        data-layers={layers.map(({ id }) => id).join(" ")}
      />
      {isLoading && <Loader id="loadingImg" className={classes.loading} size={32} />}
    </>
  );
}

function SliderPlace({ page }: { page: GeoPageContext }) {
  const { timeSlider, ticked } = usePageState(page);
  // Used as a key, a changed ticked mounts a fresh slider, which drops its playing and dragging
  // state.
  return (
    <div id="timeSliderDiv">
      {timeSlider && <TimeSliderView key={ticked} page={page} slider={timeSlider} />}
    </div>
  );
}

export function MapScreen({ page, edition, dialogs }: Props) {
  // Holding a single id means that at most one dialog is open. The dialogs are all rendered, and
  // each compares its own id with this one.
  const [openDialog, setOpenDialog] = useState<string>();
  const [pane, setPane] = useState<string>();
  return (
    <main className={classes.screen}>
      <h1 className={classes.unseen}>Map</h1>
      <Toolbar page={page} edition={edition} dialogs={dialogs} onDialog={setOpenDialog} onPane={setPane} />
      <div className={classes.stage}>
        <MapArea page={page} />
        <Legend page={page} />
        {edition.logoHeight && <ClientLogo height={edition.logoHeight} />}
        <Suspense>
          {pane && <Utilities page={page} pane={pane} onClose={() => setPane(undefined)} />}
        </Suspense>
      </div>
      <SliderPlace page={page} />
      <MapPopup page={page} />
      {dialogs?.map((dialog) => (
        <FilterDialogView
          key={dialog.id}
          page={page}
          dialog={dialog}
          opened={openDialog === dialog.id}
          onClose={() => setOpenDialog(undefined)}
        />
      ))}
    </main>
  );
}
