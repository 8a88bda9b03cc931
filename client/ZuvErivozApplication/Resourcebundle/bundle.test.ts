/*
 * Checks that mapLabels fills a locale up to the full 48 keys, whatever its own file leaves out.
 * The samples show the layers: "tr" expects the same zoomin as "en", and "de-at" the same zoomout
 * as "de".
 */
import { expect, test } from "vitest";
import { type MapLabels, mapLabels } from ".";

test.each<[string, Partial<MapLabels>]>([
  ["en", { zoomin: "zoom In." }],
  ["de", { zoomout: "Verkleinern", username: "UserName", Source_one: "source1" }],
  ["de-at", { zoomout: "Verkleinern" }],
  ["fr", { username: "Texte de nom d'utilisateur", Source_two: "source2" }],
  ["ar", { Source_one: "مصدر واحد" }],
  ["ru", { social_youtube: "Youtube" }],
  ["zh-TW", { zoomin: "放大" }],
  ["tr", { zoomin: "zoom In." }],
])("%s has all keys, from the nearest file that holds each", async (locale, some) => {
  const labels = await mapLabels(locale);
  expect(labels).toMatchObject(some);
  expect(Object.keys(labels)).toHaveLength(48);
});
