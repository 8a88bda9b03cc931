/*
 * Shows one utility at a time in a titled pane with a close button. The `pane` id picks a title
 * and a component from a table, and that component gets the page to work on; closing is left to
 * the parent.
 */
import { IconX } from "@tabler/icons-react";
import OverviewMap from "ol/control/OverviewMap";
import { type FC, useEffect, useRef } from "react";
import { IconButton } from "../../../parts/icon-button";
import { setBasemap } from "../basemap/basemap";
import type { GeoPageContext } from "../page-context";
import { Bookmarks } from "./bookmarks";
import { Measurement } from "./measurement";
import { usePageState } from "./use-page-state";
import classes from "./utilities.module.css";

function Overview({ page }: { page: GeoPageContext }) {
  const { basemap } = usePageState(page);
  const place = useRef<HTMLDivElement>(null);
  // OpenLayers draws the control into the div, which exists by the time the effect runs. A change
  // of basemap removes the old control and adds a new one, so two never stand side by side.
  useEffect(() => {
    const overview = new OverviewMap({ target: place.current ?? undefined, collapsible: false });
    setBasemap(overview.getOverviewMap(), basemap);
    page.map.addControl(overview);
    return () => void page.map.removeControl(overview);
  }, [page, basemap]);
  return <div ref={place} id="overviewMapDiv" className={classes.overview} />;
}

const panes: Record<string, [title: string, content: FC<{ page: GeoPageContext }>]> = {
  Measurement1: ["Distance Measurement", Measurement],
  "bookmarks-pane": ["Bookmarks", Bookmarks],
  overviewmap_widget: ["Overview Map", Overview],
};

/** A panel that floats over the map, which stays usable. */
export default function Utilities({
  page,
  pane,
  onClose,
}: {
  page: GeoPageContext;
  pane: string;
  onClose(): void;
}) {
  // An id that the table lacks gives neither title nor content, and the frame with its close
  // button remains.
  const [title, Content] = panes[pane] ?? [];
  return (
    <section id={pane} className={classes.pane} aria-label={title}>
      <header>
        <h2>{title}</h2>
        <IconButton icon={IconX} label="Close" color="var(--ink-soft)" onClick={onClose} />
      </header>
      {Content && <Content page={page} />}
    </section>
  );
}
