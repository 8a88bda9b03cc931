/*
 * Invents social media posts and the rows that tell the pages which country and which layers a
 * project has. A post is made up first, then placed near a town of its project's region and
 * usually given a date. The configuration needs no random draws and does not depend on the posts.
 */
import { layerPath } from "../../../contract/map-services";
import { daysAgo } from "../../core/days";
import { times } from "../../core/seeded-random";
import type { Place } from "../baked";
import { britain, inBox, point, row, sweden, type Tools, unitedStates } from "./tools";

/**
 * The keys are the topics and the values their possible texts, so a topic added here is used
 * without further changes.
 */
const texts: Record<string, string[]> = {
  Service: [
    "Rang at nine and had an answer by ten. Thank you!",
    "Third time on hold this week. Is anybody there?",
  ],
  Prices: ["The new prices are hard to follow.", "Compared three offers and stayed where I am."],
  "What's new": ["The new app finally remembers me.", "Open day in town on Saturday, who is coming?"],
};
const topics = Object.keys(texts);

/**
 * These names are stored as data in the layer tree, whereas the posts themselves are stored under
 * the paths from layerPath.
 */
const layerNames = {
  twitter: "socialmedia_twitter",
  youtube: "socialmedia_youtube",
  facebook: "socialmedia_facebook",
  tracked: "socialmedia_social",
  concerns: "socialmedia_voxtrel",
  centres: "palliskLocation",
};
const social = [layerNames.twitter, layerNames.youtube, layerNames.facebook];

/** The countries and the entries of the data-layer tree. */
export function configuration() {
  const projects: [number, string, string[]][] = [
    [136, "United Kingdom", [layerNames.centres, ...social]],
    [137, "United Kingdom", social],
    [138, "Sweden", [layerNames.concerns, ...social, layerNames.tracked]],
  ];
  // A project gets one country row and one row for each layer name, all of them switched on:
  // project 137 has 1 + 3 rows.
  return projects.flatMap(([id, COUNTRY, names]) => [
    row(layerPath("projectCountry"), id, { COUNTRY }),
    ...names.map((LAYERNAME) => row(layerPath("layerConfiguration", 1), id, { LAYERNAME, ISONOFF: "Y" })),
  ]);
}

export function posts(t: Tools) {
  const america = t.towns(120, unitedStates);
  // From the American west coast to eastern Europe, whatever the country, for the tracked posts of
  // the Swedish project.
  const atlantic = t.towns(150, inBox([-125, 25, 30, 60]));
  // Pairs project numbers with the towns their posts come from, so that the points lie where the
  // map of the project opens.
  const homes: [number[], Place[]][] = [
    [[107, 108, 109, 112, 113, 119, 126], america],
    [[136], t.towns(80, inBox([-3.2, 51.6, -0.6, 52.9]))],
    [[137], t.towns(80, britain)],
    [[138], t.towns(80, sweden)],
  ];
  // The topic is drawn first, because the text has to come from its own list.
  const post = () => {
    const TOPIC = t.pick(topics);
    return {
      USERNAME: `${t.firstName().toLowerCase()}_${t.int(10, 99)}`,
      TOPIC,
      TEXT: t.pick(texts[TOPIC] ?? []),
    };
  };
  // Half of them fall into the interval on which the sliders open.
  const postedAt = () =>
    t.flag(0.5) ? t.dayBetween("2014-01-08", "2015-01-06") : t.dayBetween("2015-01-08", daysAgo(1));
  // Makes posts with a date; a new post, town and time are drawn for each row.
  const dated = (layer: string, projectId: number, towns: Place[], count: number) =>
    times(count, () => row(layer, projectId, post(), point(t.near(t.pick(towns))), postedAt()));
  // Videos have links but no date, and they lie around American towns for all projects. The
  // project and the counter keep the links distinct.
  const videos = (projectId: number) =>
    times(30, (i) => {
      const links = {
        Youtube_Video1: `https://videos.example/${projectId}/${i}`,
        Youtube_Video2: `https://videos.example/${projectId}/${i}/replies`,
      };
      return row(layerPath("youtube"), projectId, { ...post(), ...links }, point(t.near(t.pick(america))));
    });
  // Ten projects with 130 + 80 + 30 rows each make 2400.
  const ofProjects = homes.flatMap(([projectIds, towns]) =>
    projectIds.flatMap((id) => [
      ...dated(layerPath("twitter"), id, towns, 130),
      ...dated(layerPath("facebook"), id, towns, 80),
      ...videos(id),
    ]),
  );
  return [
    ...ofProjects,
    ...[0, 1].flatMap((sublayer) => dated(layerPath("trackedPosts", sublayer), 138, atlantic, 60)),
  ];
}
