import { AxeBuilder } from "@axe-core/playwright";
import type { Page } from "@playwright/test";
import { expect } from "./people";

/**
 * What the checker does not look at: each field needs an edge, and whatever has the focus a ring, of 3:1 against the
 * ground. Gives the elements that lack it.
 */
function tooPale(page: Page, what: "fields" | "focus") {
  return page.evaluate((what) => {
    const parse = (color: string) => (color.match(/[\d.]+/g) ?? []).map(Number);
    const luminance = (color: string) =>
      parse(color)
        .slice(0, 3)
        .map((value) => value / 255)
        .map((value) => (value <= 0.03928 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4))
        .reduce((sum, value, i) => sum + value * ([0.2126, 0.7152, 0.0722][i] ?? 0), 0);
    const groundOf = (element: Element | null): string => {
      if (!element) return "rgb(255, 255, 255)";
      const { backgroundColor } = getComputedStyle(element);
      return parse(backgroundColor)[3] === 0 ? groundOf(element.parentElement) : backgroundColor;
    };
    const isPale = (element: Element, color: string) => {
      const [light = 0, dark = 0] = [luminance(color), luminance(groundOf(element.parentElement))].sort(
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
          return borderTopWidth !== "0px" && isPale(field, borderTopColor);
        })
        .map(nameOf);
    const focused = document.activeElement;
    if (!focused || focused === document.body) return [];
    // The look of a hidden choice stands beside it.
    const shown = getComputedStyle(focused).opacity === "0" ? focused.nextElementSibling : focused;
    if (!shown) return [nameOf(focused)];
    const { outlineStyle, outlineColor } = getComputedStyle(shown);
    return outlineStyle === "none" || isPale(shown, outlineColor) ? [nameOf(focused)] : [];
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

/** Goes through the page by the Tab key. */
export async function checkFocus(page: Page, stops: number) {
  const faults = new Set<string>();
  for (let stop = 0; stop < stops; stop++) {
    await page.keyboard.press("Tab");
    for (const fault of await tooPale(page, "focus")) faults.add(fault);
  }
  expect.soft([...faults], "what has the focus").toEqual([]);
}
