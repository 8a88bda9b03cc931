import { AxeBuilder } from "@axe-core/playwright";
import type { Page } from "@playwright/test";
import { expect } from "./people";

/**
 * What the checker does not look at: each field needs an edge, and whatever has the focus a ring, of 3:1 against what it
 * lies on. Gives the elements that lack it.
 */
function tooPale(page: Page, what: "fields" | "focus") {
  return page.evaluate((what) => {
    const parse = (color: string) => (color.match(/[\d.]+/g) ?? []).map(Number);
    const luminance = (color: number[]) =>
      color
        .slice(0, 3)
        .map((value) => value / 255)
        .map((value) => (value <= 0.03928 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4))
        .reduce((sum, value, i) => sum + value * ([0.2126, 0.7152, 0.0722][i] ?? 0), 0);
    const groundOf = (element: Element | null): number[] => {
      if (!element) return [255, 255, 255];
      const [red = 0, green = 0, blue = 0, alpha = 1] = parse(getComputedStyle(element).backgroundColor);
      if (alpha === 1) return [red, green, blue];
      const below = groundOf(element.parentElement);
      return [red, green, blue].map((value, i) => value * alpha + (below[i] ?? 0) * (1 - alpha));
    };
    const isPale = (color: string, ground: Element | null) => {
      const [light = 0, dark = 0] = [luminance(parse(color)), luminance(groundOf(ground))].sort(
        (a, b) => b - a,
      );
      return (light + 0.05) / (dark + 0.05) < 3;
    };
    const nameOf = ({ tagName, id, className }: Element) => `${tagName}#${id}.${className}`;
    if (what === "fields")
      return [...document.querySelectorAll("input, select, textarea")]
        .filter(
          (field) =>
            field.checkVisibility({ opacityProperty: true }) &&
            !field.matches(":disabled, :read-only:not(select)"),
        )
        .filter((field) => {
          const { borderTopWidth, borderTopColor } = getComputedStyle(field);
          return borderTopWidth !== "0px" && isPale(borderTopColor, field.parentElement);
        })
        .map(nameOf);
    const hasRing = (place: Element | null) => {
      if (!place) return false;
      const { outlineStyle, outlineColor, outlineOffset } = getComputedStyle(place);
      const ground = Number.parseFloat(outlineOffset) < 0 ? place : place.parentElement;
      return outlineStyle !== "none" && !isPale(outlineColor, ground);
    };
    // The ring of a hidden field lies beside or around it, and that of a field with a button in it around both.
    const showsFocus = (element: Element) =>
      getComputedStyle(element).opacity === "0"
        ? hasRing(element.nextElementSibling) || hasRing(element.parentElement)
        : hasRing(element) || hasRing(element.closest(".mantine-Input-input"));
    return [...document.querySelectorAll<HTMLElement>("a, button, input, select, textarea, summary")]
      .filter((element) => {
        element.focus({ preventScroll: true });
        return document.activeElement === element && !showsFocus(element);
      })
      .map(nameOf);
  }, what);
}

/** Nothing here may keep people out who see little, hear the page, or use no mouse. */
export async function check(page: Page, what: string) {
  // Colours that are still fading in count as too pale.
  await page.waitForFunction(() =>
    document.getAnimations().every(({ playState }) => playState !== "running"),
  );
  const { violations } = await new AxeBuilder({ page }).analyze();
  const faults = violations
    .filter(({ impact }) => impact === "serious" || impact === "critical")
    .flatMap(({ id, nodes }) =>
      nodes.map(({ target, failureSummary }) => `${id} ${target}: ${failureSummary}`),
    );
  expect.soft(faults, what).toEqual([]);
  expect.soft(await tooPale(page, "fields"), `the edges of fields in ${what}`).toEqual([]);
}

/** After a key the browser shows the ring of whatever gets the focus. */
export async function checkFocus(page: Page, what: string) {
  await page.keyboard.press("Tab");
  expect.soft(await tooPale(page, "focus"), `what has the focus in ${what}`).toEqual([]);
}
