/*
 * Takes one screenshot of a page, with a ring around the controls in question, and saves it as a
 * small PNG. takePicture leads through the steps: bring the controls into view, wait for the page
 * to rest, draw the ring, shoot, and remove the ring. The ring is placed by window coordinates, so
 * nothing may scroll or move between measuring and shooting.
 */
import { mkdirSync, writeFileSync } from "node:fs";
import { createRequire } from "node:module";
import { dirname } from "node:path";
import type { Locator, Page } from "@playwright/test";

const upng: typeof import("@pdf-lib/upng") = createRequire(import.meta.url)("@pdf-lib/upng").default;

/** The control that a step is about; several share one ring. */
export type Mark = Locator | Locator[];

/** A palette makes a screenshot a third of its size. */
function withPalette(png: Buffer): Buffer {
  // A Buffer may be a window on a larger block of memory. The copy has a block of its own with
  // just these bytes.
  const image = upng.decode(new Uint8Array(png).buffer);
  return Buffer.from(upng.encode(upng.toRGBA8(image), image.width, image.height, 256));
}

/**
 * One box in window coordinates around all the controls, with 5 pixels to spare. A control that is
 * not shown stops the job, rather than leaving a picture without its ring.
 */
async function boxAround(controls: Locator[]) {
  const boxes = [];
  for (const control of controls) {
    const box = await control.boundingBox();
    if (!box) throw new Error(`${control} is not shown.`);
    boxes.push(box);
  }
  // At least 4 pixels from the edge, the width of the orange line, or it would be cut off. A
  // control at 2 with a width of 100 gets 4 as left and 107 as right, so a width of 103.
  const left = Math.max(4, Math.min(...boxes.map(({ x }) => x)) - 5);
  const top = Math.max(4, Math.min(...boxes.map(({ y }) => y)) - 5);
  const right = Math.max(...boxes.map(({ x, width }) => x + width)) + 5;
  const bottom = Math.max(...boxes.map(({ y, height }) => y + height)) + 5;
  return { left, top, width: right - left, height: bottom - top };
}

/** Scrolls the controls to the middle, unless they are well inside the window already. */
async function reveal(controls: Locator[]) {
  for (const control of controls)
    await control.evaluate((element) => {
      const { top, bottom } = element.getBoundingClientRect();
      // Near the top counts as badly placed only once the page is scrolled; at the very top it
      // cannot move further down.
      if (top < 0 || bottom > innerHeight - 16 || (top < 70 && scrollY > 0))
        element.scrollIntoView({ block: "center", behavior: "instant" });
    });
}

/**
 * The widest shadow dims the rest of the page, so the ring needs no second element. The box is
 * measured before the ring is added.
 */
async function drawRing(page: Page, controls: Locator[]) {
  await page.evaluate(
    ({ left, top, width, height }) => {
      // A popover lies above an open dialog as well.
      const ring = Object.assign(document.createElement("div"), { id: "help-ring", popover: "manual" });
      ring.style.cssText = `inset: ${top}px auto auto ${left}px; width: ${width}px; height: ${height}px; margin: 0;
        border: 0; border-radius: 12px; background: none; pointer-events: none;
        box-shadow: 0 0 0 4px #f2760c, 0 0 0 6px #fff, 0 0 0 2000px rgb(12 35 42 / 10%)`;
      document.body.append(ring);
      ring.showPopover();
    },
    await boxAround(controls),
  );
}

/** Waits until nothing is loading and the page has stopped changing: charts draw themselves in steps. */
async function settle(page: Page) {
  // In the corner the pointer leaves no control looking hovered.
  await page.mouse.move(0, 0);
  // Loading parts that are hidden or start below the window do not hold up the picture.
  await page.waitForFunction(() =>
    [...document.querySelectorAll('[aria-busy="true"], #divOverLay')].every(
      (element) => !element.checkVisibility() || element.getBoundingClientRect().top > innerHeight,
    ),
  );
  let before = "";
  for (let tries = 0; tries < 40; tries++) {
    // The page is at rest when two readings 200 milliseconds apart are equal, scroll position
    // included. After 40 readings, some eight seconds, it gives up.
    const now = await page.evaluate(() => `${scrollY} ${document.body.innerHTML}`);
    if (now === before) return;
    before = now;
    await page.waitForTimeout(200);
  }
  throw new Error(`${page.url()} does not come to rest.`);
}

export async function takePicture(page: Page, file: string, mark: Mark = []) {
  // One control, several or none all become a list; an empty one means no scrolling and no ring.
  const controls = [mark].flat();
  await reveal(controls);
  await settle(page);
  // Content that arrived while settling can have pushed the controls away, so their place is
  // checked again.
  await reveal(controls);
  if (controls.length > 0) await drawRing(page, controls);
  const png = await page.screenshot({ animations: "disabled" });
  // The next picture may come from this same page, and must not show the old ring.
  await page.evaluate(() => document.getElementById("help-ring")?.remove());
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, withPalette(png));
}
