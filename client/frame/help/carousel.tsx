/*
 * Shows the help pictures one at a time with the sentence for each step, or a document in their
 * place. The index in `current` decides which picture, step text and indicator are active;
 * buttons, indicators and arrow keys all change it. The slides stay in the page and are hidden,
 * and the next picture is loaded early.
 */
import { IconChevronLeft, IconChevronRight } from "@tabler/icons-react";
import { type KeyboardEvent, type ReactNode, useState } from "react";
import classes from "./help.module.css";
import { type Screenshot, screenshotSize } from "./screenshot-lists";
import { steps } from "./steps";

/**
 * The steps that the arrow keys take; a key that is not listed moves by 0.
 */
const arrowKeys: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1 };

interface Props {
  /**
   * The paths serve as React keys, so each may occur only once in a list.
   */
  screenshots: Screenshot[];
  /** A document, shown in place of pictures. */
  children?: ReactNode;
}

/** It never advances by itself: every picture comes with a sentence to read. */
export function Carousel({ screenshots, children }: Props) {
  // Counts from 0, while the text adds one: index 0 reads "Step 1".
  const [current, setCurrent] = useState(0);
  const count = screenshots.length;
  // Wraps at both ends. Adding `count` keeps the sum from going negative: with five pictures, back
  // from 0 gives (0 - 1 + 5) % 5 = 4, and on from 4 gives 10 % 5 = 0. An empty list is left alone,
  // since % 0 would give NaN.
  const move = (by: number) => count > 0 && setCurrent((current + by + count) % count);
  const moveByKey = ({ key }: KeyboardEvent) => move(arrowKeys[key] ?? 0);
  // Undefined when there are no pictures, which hides the step text.
  const shown = screenshots[current];
  return (
    <div className={classes.carousel} data-document={children ? "" : undefined}>
      <p id="helpStep" className={classes.step} aria-live="polite" hidden={!shown}>
        <b>{`Step ${current + 1} of ${count}`}</b> {shown && steps[shown.step]}
      </p>
      <div id="sliderDiv" className={classes.slides}>
        {children}
        {screenshots.map(({ path }, i) => (
          <Slide key={path} path={path} isShown={i === current} isNext={i === current + 1} />
        ))}
      </div>
      <button
        id="hidePrev"
        type="button"
        aria-label="Previous"
        hidden={Boolean(children)}
        onClick={() => move(-1)}
        onKeyDown={moveByKey}
      >
        <IconChevronLeft size={26} />
      </button>
      <div id="olDiv" className={classes.indicators}>
        {screenshots.map(({ path }, i) => (
          <button
            key={path}
            type="button"
            aria-label={`Slide ${i}`}
            aria-current={i === current}
            onClick={() => setCurrent(i)}
            onKeyDown={moveByKey}
          />
        ))}
      </div>
      <button
        id="hideNext"
        type="button"
        aria-label="Next"
        hidden={Boolean(children)}
        onClick={() => move(1)}
        onKeyDown={moveByKey}
      >
        <IconChevronRight size={26} />
      </button>
    </div>
  );
}

/** The link gives the picture in its full size, which a phone needs to make it legible. */
const Slide = ({ path, isShown, isNext }: { path: string; isShown: boolean; isNext: boolean }) => (
  <a
    href={`../${path}`}
    target="_blank"
    rel="noreferrer"
    aria-label="Open the picture in full size"
    aria-describedby="helpStep"
    hidden={!isShown}
  >
    <img loading={isShown || isNext ? "eager" : "lazy"} src={`../${path}`} alt="..." {...screenshotSize} />
  </a>
);
