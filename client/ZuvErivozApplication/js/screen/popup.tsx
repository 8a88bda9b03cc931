import { IconChevronLeft, IconChevronRight, IconX } from "@tabler/icons-react";
import Overlay from "ol/Overlay";
import { type CSSProperties, useLayoutEffect, useRef, useState } from "react";
import { createPortal } from "react-dom";
import { element } from "../../../common/element";
import { IconButton } from "../../../parts/icon-button";
import type { GeoPageContext } from "../page-context";
import type { Popup } from "../page-state";
import { inShownWorld } from "../view";
import classes from "./popup.module.css";
import { PopupContent } from "./popup-content";
import { usePageState } from "./use-page-state";

function PopupWindow({ page, popup }: { page: GeoPageContext; popup: Popup }) {
  const [position, setPosition] = useState({ popup, index: 0 });
  const frame = useRef<HTMLElement>(null);
  const index = position.popup === popup ? position.index : 0;
  const { attributes, template } = popup.page(index);
  const [width, height] = template.size ?? page.state.get().popupSize;
  const step = (by: number) => setPosition({ popup, index: (index + by + popup.count) % popup.count });

  // The keyboard goes back to the map when the popup that held it closes.
  useLayoutEffect(() => {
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
            <span>
              {index + 1} of {popup.count.toLocaleString("en")}
            </span>
            <IconButton icon={IconChevronRight} label="Next" onClick={() => step(1)} />
          </>
        )}
        <IconButton icon={IconX} label="Close" color="gray" onClick={() => page.closePopup()} />
      </header>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: long content is scrolled by keys. */}
      <div className={classes.content} tabIndex={0}>
        <PopupContent template={template} attributes={attributes} />
      </div>
    </section>
  );
}

/** Beside the clicked point; on a narrow map, along its lower edge. */
export function MapPopup({ page }: { page: GeoPageContext }) {
  const { popup } = usePageState(page);
  const [overlay] = useState(() => {
    return new Overlay({
      element: element("div", { ariaLive: "polite" }),
      className: classes.anchor,
      positioning: "center-left",
      offset: [24, 0],
      insertFirst: true,
    });
  });
  useLayoutEffect(() => {
    page.map.addOverlay(overlay);
    return () => void page.map.removeOverlay(overlay);
  }, [page, overlay]);
  useLayoutEffect(() => {
    overlay.setPosition(popup && inShownWorld(page.map, popup.at));
    if (!popup) return;
    page.map.renderSync();
    overlay.panIntoView({ margin: 8, animation: { duration: 200 } });
  }, [page, overlay, popup]);
  return (
    popup && createPortal(<PopupWindow page={page} popup={popup} />, overlay.getElement() as HTMLElement)
  );
}
