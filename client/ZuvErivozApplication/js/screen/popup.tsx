/*
 * Shows the popup of the page state in an OpenLayers overlay at the clicked point. MapPopup owns
 * the overlay for as long as it is mounted, and a portal renders PopupWindow into the overlay's
 * element. PopupWindow steps through the popup's entries and closes it through the page. When a
 * new popup arrives, the map moves if needed: liftAboveSheet on narrow screens, panIntoView on
 * others.
 */
import { IconChevronLeft, IconChevronRight, IconX } from "@tabler/icons-react";
import type OlMap from "ol/Map";
import Overlay from "ol/Overlay";
import { type CSSProperties, useLayoutEffect, useRef, useState } from "react";
import { createPortal } from "react-dom";
import { element } from "../../../common/screen/element";
import { IconButton } from "../../../parts/icon-button";
import type { GeoPageContext } from "../page-context";
import type { Popup } from "../page-state";
import { inShownWorld } from "../view";
import classes from "./popup.module.css";
import { PopupContent } from "./popup-content";
import { usePageState } from "./use-page-state";

function PopupWindow({ page, popup }: { page: GeoPageContext; popup: Popup }) {
  // The index is stored with the popup it belongs to. When another popup arrives they no longer
  // match, and the line below starts at 0 without waiting for an effect.
  const [position, setPosition] = useState({ popup, index: 0 });
  const frame = useRef<HTMLElement>(null);
  const index = position.popup === popup ? position.index : 0;
  const { attributes, template } = popup.page(index);
  const [width, height] = template.size ?? page.state.get().popupSize;
  // Wraps at both ends: with 5 entries, a step of -1 from index 0 gives (0 - 1 + 5) % 5 = 4.
  // Adding the count keeps the remainder from being negative.
  const step = (by: number) => setPosition({ popup, index: (index + by + popup.count) % popup.count });

  // The keyboard goes back to the map when the popup that held it closes.
  useLayoutEffect(() => {
    // The cleanup of a layout effect runs before the section leaves the document, while the focus
    // can still be found inside it. After removal, the active element would no longer tell.
    const section = frame.current;
    return () => {
      if (section?.contains(document.activeElement))
        page.map.getTargetElement()?.focus({ preventScroll: true });
    };
  }, [page]);

  return (
    <section
      ref={frame}
      id="mapPopup"
      className={classes.popup}
      aria-label="Details"
      style={{ "--width": `${width}px`, "--height": `${height}px` } as CSSProperties}
    >
      <header>
        {template.title && <h2>{template.title(attributes)}</h2>}
        {popup.count > 1 && (
          <>
            <IconButton icon={IconChevronLeft} label="Previous" onClick={() => step(-1)} />
            <span>{`${index + 1} of ${popup.count.toLocaleString("en")}`}</span>
            <IconButton icon={IconChevronRight} label="Next" onClick={() => step(1)} />
          </>
        )}
        <IconButton icon={IconX} label="Close" color="var(--ink-soft)" onClick={() => page.closePopup()} />
      </header>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: long content is scrolled by keys. */}
      <div className={classes.content} tabIndex={0}>
        <PopupContent template={template} attributes={attributes} />
      </div>
    </section>
  );
}

const duration = 200;
/** Room for the pin below the upper edge, and between it and the sheet. */
const [pinHeight, gap] = [48, 16];

/** Moves the map where the popup, as a sheet along the lower edge, would cover its pin. */
function liftAboveSheet(map: OlMap, overlay: Overlay) {
  // The overlay's container is the parent of its element, so its offsetTop is where the sheet
  // begins.
  const sheetTop = overlay.getElement()?.parentElement?.offsetTop ?? 0;
  const [, y = 0] = map.getPixelFromCoordinate(overlay.getPosition() ?? []);
  // How far the pin lies below the lowest place allowed. With the sheet at 400 the limit is 384,
  // so a pin at 450 gives 66. A sheet that begins very high still leaves the 48 pixels for the
  // pin.
  const covered = y - Math.max(pinHeight, sheetTop - gap);
  const [width = 0, height = 0] = map.getSize() ?? [];
  // Moving the centre down by the covered distance moves the map's content up by as much.
  if (covered > 0)
    map
      .getView()
      .animate({ center: map.getCoordinateFromPixel([width / 2, height / 2 + covered]), duration });
}

/** Beside the clicked point; on a narrow map, along its lower edge. */
export function MapPopup({ page }: { page: GeoPageContext }) {
  const { popup } = usePageState(page);
  // The initializer runs once, so the overlay and its element survive from popup to popup. A live
  // region has to be in place before its content changes for a screen reader to announce it.
  const [overlay] = useState(() => {
    return new Overlay({
      element: element("div", { ariaLive: "polite" }),
      className: classes.anchor,
      positioning: "center-left",
      offset: [24, 0],
      insertFirst: true,
    });
  });
  // Stands before the positioning effect, because effects run in order and the overlay must be on
  // the map before it is measured.
  useLayoutEffect(() => {
    page.map.addOverlay(overlay);
    return () => void page.map.removeOverlay(overlay);
  }, [page, overlay]);
  // Depends on the popup and not on the entry shown, so stepping through entries does not move the
  // map.
  useLayoutEffect(() => {
    // Without a popup the position is undefined, which hides the overlay.
    overlay.setPosition(popup && inShownWorld(page.map, popup.at));
    if (!popup) return;
    // Draws at once, so that the overlay is in place when the code below reads its position.
    page.map.renderSync();
    if (matchMedia("(max-width: 680px)").matches) liftAboveSheet(page.map, overlay);
    else overlay.panIntoView({ margin: 8, animation: { duration } });
  }, [page, overlay, popup]);
  return (
    popup && createPortal(<PopupWindow page={page} popup={popup} />, overlay.getElement() as HTMLElement)
  );
}
