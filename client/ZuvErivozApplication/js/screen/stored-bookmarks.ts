/**
 * Keeps map bookmarks in localStorage, or in a cookie where that cannot be used. readBookmarks and
 * refreshBookmarks are the two ends of it and share one JSON text under one name. toBookmark and
 * cornersOf convert between a bookmark and the four-number extent that the map works with.
 */
const storageName = "esrijsapi_mapmarks";

/** In web-mercator metres. */
export interface Bookmark {
  name: string;
  /**
   * 102100 is the id of web mercator.
   */
  extent: { xmin: number; ymin: number; xmax: number; ymax: number; spatialReference: { wkid: number } };
}

export const toBookmark = (name: string, [xmin = 0, ymin = 0, xmax = 0, ymax = 0]: number[]): Bookmark => ({
  name,
  extent: { xmin, ymin, xmax, ymax, spatialReference: { wkid: 102100 } },
});

/**
 * In the order of an OpenLayers extent: left, bottom, right, top. toBookmark takes the same order.
 */
export const cornersOf = ({ extent: { xmin, ymin, xmax, ymax } }: Bookmark) => [xmin, ymin, xmax, ymax];

/**
 * Used by readBookmarks when there is no usable list; each array holds corners in the order that
 * toBookmark expects.
 */
const defaults = Object.entries({
  "Addison, IL": [-9843599.5630453, 5115768.2698362535, -9745760.166840408, 5181809.862274556],
  "Charlotte,NC": [-9046323.139516914, 4157744.7758243135, -8948483.743312022, 4223786.368262617],
  "Columbus,GA": [-9610887.030431103, 3672675.3943266883, -9219529.44561119, 3936841.76408013],
  "El,Paso": [-12031800.590278583, 3600671.7136820704, -11640443.00545867, 3864838.083435512],
  "Gilbert,AZ": [-12633818.625052473, 3815612.637219922, -12242461.04023256, 4079779.006973364],
  "Irving,TX": [-10865524.412703712, 3800019.483449681, -10669845.620293584, 3932102.668326516],
  "Philadelphia,PA": [-8393550.917961773, 4842582.330745127, -8344631.219859325, 4875603.1269642785],
}).map(([name, corners]) => toBookmark(name, corners));

/**
 * Merely reading window.localStorage can throw where the browser denies storage, hence the try.
 */
function supports_local_storage(): boolean {
  try {
    return Boolean(window.localStorage);
  } catch {
    return false;
  }
}

/**
 * A cookie value cannot hold semicolons, so the text is stored encoded and decoded here. A
 * malformed one throws, which readBookmarks catches.
 */
function storedText(): string | null {
  if (supports_local_storage()) return localStorage.getItem(storageName);
  const cookie = document.cookie.split("; ").find((entry) => entry.startsWith(`${storageName}=`));
  return cookie ? decodeURIComponent(cookie.slice(storageName.length + 1)) : null;
}

/** The defaults where nothing is stored, or nothing that can be read. */
export function readBookmarks(): Bookmark[] {
  try {
    const stored: Bookmark[] = JSON.parse(storedText() ?? "[]");
    // One bad entry rejects the whole list. An entry without an extent throws in cornersOf and
    // ends at the defaults too.
    const isSound = (bookmark: Bookmark) =>
      typeof bookmark.name === "string" && cornersOf(bookmark).every(Number.isFinite);
    return stored.length > 0 && stored.every(isSound) ? stored : defaults;
  } catch {
    return defaults;
  }
}

/** An empty list removes what is stored. */
export function refreshBookmarks(bookmarks: Bookmark[]) {
  const text = JSON.stringify(bookmarks);
  // Matters for the cookie only: 7 days give a Max-Age of 604800 seconds, and -1 gives a negative
  // one, which deletes it. What is in localStorage does not expire.
  const days = bookmarks.length > 0 ? 7 : -1;
  if (!supports_local_storage())
    // biome-ignore lint/suspicious/noDocumentCookie: this serves web views that have nothing newer.
    document.cookie = `${storageName}=${encodeURIComponent(text)}; Max-Age=${days * 86400}; SameSite=Strict`;
  else if (bookmarks.length > 0) localStorage.setItem(storageName, text);
  else localStorage.removeItem(storageName);
}

/**
 * Only bookmarks with exactly this name survive a clearing; without one the list becomes empty.
 */
export const afterClearing = (bookmarks: Bookmark[]) =>
  bookmarks.filter(({ name }) => name === "Central Pennsylvania");
