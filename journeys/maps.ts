import type { FrameLocator, Page } from "@playwright/test";
import { expect as usual } from "./people";

/** A browser without a graphics card takes its time over a map. */
export const expect = usual.configure({ timeout: 30_000 });

/** A map page by itself, or in the dashboard's frame. */
export type MapScope = Page | FrameLocator;

export const loaded = (map: MapScope) => expect(map.locator("#map")).toHaveAttribute("aria-busy", "false");

export async function openMap(page: Page, edition: string, projectId: number) {
  await page.evaluate((id) => sessionStorage.setItem("sessionProjectId", String(id)), projectId);
  await page.goto(`/CVoxtrelApp/ZuvErivozApplication/geoHtml/${edition}.html`);
  await loaded(page);
}

export async function pickFromMenu(map: MapScope, menu: string, entry: string) {
  await map.getByRole("button", { name: menu, exact: true }).click();
  await map.getByRole("menu").getByText(entry, { exact: true }).click();
}

/** Ticks or chooses in the lists of the open dialog, by the lists' ids, and presses a button. */
export async function filter(map: MapScope, choices: Record<string, string[]>, button = "Go") {
  for (const [list, labels] of Object.entries(choices))
    for (const label of labels) await map.locator(`#${list}`).getByLabel(label, { exact: true }).check();
  await map.getByRole("button", { name: button, exact: true }).click();
}

export async function shownCount(map: MapScope): Promise<number> {
  await loaded(map);
  return Number((await map.locator("#mapCount").innerText()).replace(/\D/g, ""));
}

/** How many different colours a layer's canvas holds: a blank one has one at most. */
export const colours = (map: MapScope, canvas: string) =>
  map
    .locator(`#map ${canvas} canvas`)
    .first()
    .evaluate((element: HTMLCanvasElement) => {
      const pixels = element.getContext("2d")?.getImageData(0, 0, element.width, element.height).data.buffer;
      return new Set(new Uint32Array(pixels ?? new ArrayBuffer(0))).size;
    });

/** Clicks into the middle of the highest pin of a colour. */
export async function clickPin(map: MapScope, rgb: number[]) {
  const find = () =>
    map.locator("#map .pins canvas").evaluate((canvas: HTMLCanvasElement, rgb) => {
      const { data = [], width = 1 } =
        canvas.getContext("2d")?.getImageData(0, 0, canvas.width, canvas.height) ?? {};
      const scale = canvas.getBoundingClientRect().width / width;
      for (let i = 0; i < data.length; i += 4)
        if (rgb.every((value, channel) => data[i + channel] === value))
          return { x: ((i / 4) % width) * scale + 2, y: Math.floor(i / 4 / width) * scale + 16 };
    }, rgb);
  await expect.poll(find).toBeDefined();
  await map.locator("#map").click({ position: await find() });
}

export const greenPin = [0x2e, 0x9e, 0x5b];

export const editions: [edition: string, projectId: number, hasChart?: boolean][] = [
  ["Brelton", 107, true],
  ["Brelton", 108, true],
  ["Brelton", 109, true],
  ["Brelton", 112, true],
  ["Brelton", 113, true],
  ["Brelton", 114, true],
  ["Brelton", 119, true],
  ["Brelton", 126, true],
  ["LoadProfile", 114, true],
  ["ZuvErivoz", 110, true],
  ["ZdDashboard", 131, true],
  ["FacilityLocation", 122],
  ["Mortgage", 132, true],
  ["MotorInsuranceUK", 133],
  ["WyqLocation", 134],
  ["Dunmere_Brelton", 135],
  ["Pallisk", 136, true],
  ["fenmoor", 137, true],
  ["Glimmra", 138],
];
