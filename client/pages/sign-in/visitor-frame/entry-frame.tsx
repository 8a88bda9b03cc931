/*
 * Puts a React screen inside a frame that plain DOM code draws: the ref callback draws the frame,
 * and the place it returns becomes the target of the portal.
 */
import { type ReactNode, useCallback, useEffect, useRef, useState } from "react";
import { createPortal } from "react-dom";
import { drawFrame, fillFrameTexts } from "./draw-frame";

/** The frame of the pages before sign-in, around a screen. */
export function EntryFrame({ children }: { children: ReactNode }) {
  const page = useRef<HTMLElement | null>(null);
  const [place, setPlace] = useState<HTMLElement>();
  // The callback must stay the same between renders: React calls a new ref function again, which
  // would draw another frame and set another place each time.
  const draw = useCallback((node: HTMLElement | null) => {
    page.current = node;
    if (node) setPlace(drawFrame(node));
  }, []);
  // Without a dependency list it runs after each render, so a redraw also renews the frame's
  // texts.
  useEffect(() => {
    if (page.current) fillFrameTexts(page.current);
  });
  return <div ref={draw}>{place && createPortal(children, place)}</div>;
}
