import { buffer, getHeight, getWidth, isEmpty } from "ol/extent";
import { layerPath, type MapService } from "../../../../contract/map-services";
import { text } from "../../../common/texts/labels";
import type { GeoPageContext } from "../page-context";
import type { PopupField } from "../page-state";
import { countryView, queryLayer } from "../requests";
import { fullExtent, metres, type ViewSpec } from "../view";
import { ofProject } from "../where";
import { extentOf } from "./service-layer";
import { date, fields } from "./templates";

/** An entry of the data-layer tree and the layer behind it. */
export interface SocialLayer {
  id: number;
  text: string;
  layerId: string;
  service: MapService;
  sublayers: { label: string; color: string; fields: PopupField[] }[];
  /** The months that it begins with: the page's own interval, or all since the first row. */
  slider?: "interval" | "all";
  /** A filter by topic applies to it. */
  hasTopics?: boolean;
  /** Says why there may be no rows. */
  whenEmpty?(): string;
  /** Where the map goes: to the matching posts, or to a view of its own. */
  view?: "matches" | ((page: GeoPageContext) => ViewSpec | Promise<ViewSpec | undefined>);
}

const socialMedia_extent = metres(-15916071.55, 2215016.22, -6670248.61, 6128592.07);
const showExtent_Instagram = metres(-17170683.58, 1028307, 6134660.59, 8855459.23);
/** A project whose country is not known shows its concerns, or the whole world while there are none. */
async function showExtent_Voxtrel(page: GeoPageContext): Promise<ViewSpec> {
  const country = await countryView(page, 4);
  if (country) return country;
  const extent = extentOf(
    (await queryLayer(page, layerPath("concerns"), { where: ofProject(page.ProjectId) })) ?? [],
  );
  return isEmpty(extent) ? fullExtent : { extent: buffer(extent, 50_000), whole: true };
}

const posts = (label: string, color: string) => ({
  sublayers: [{ label, color, fields: fields("USERNAME", "TOPIC", "TEXT", date("TWEETDATE")) }],
  slider: "interval" as const,
  hasTopics: true,
  view: "matches" as const,
});

const video = (n: number): PopupField => ({ name: `Youtube_Video${n}`, label: `Source${n}`, kind: "link" });

/** By the `LAYERNAME` that switches them on. */
export const socialLayers = {
  socialmedia_twitter: {
    id: 30,
    text: "Twitter",
    layerId: "tweetlayer",
    service: "twitter",
    ...posts("Twitter", "#1487cf"),
  },
  socialmedia_youtube: {
    id: 31,
    text: "Youtube",
    layerId: "clusters_youtube",
    service: "youtube",
    sublayers: [
      { label: "Youtube", color: "#d8392f", fields: fields("USERNAME", "TOPIC", "TEXT", video(1), video(2)) },
    ],
    hasTopics: true,
    view: () => socialMedia_extent,
  },
  socialmedia_facebook: {
    id: 32,
    text: "Facebook",
    layerId: "facebooklayer",
    service: "facebook",
    ...posts("Facebook", "#36507f"),
  },
  socialmedia_social: {
    id: 33,
    text: "Social",
    layerId: "tweetlayer_poi",
    service: "trackedPosts",
    sublayers: [
      { label: "Twitter", color: "#1487cf", fields: fields("USERNAME", "TEXT", date("TWEETDATE")) },
      { label: "Instagram", color: "#c13584", fields: fields("TEXT", date("POSTEDDATE")) },
    ],
    slider: "interval",
    view: () => showExtent_Instagram,
  },
  socialmedia_voxtrel: {
    id: 34,
    text: "Concerns",
    layerId: "voxtrel_poi",
    service: "concerns",
    sublayers: [
      {
        label: "Concern",
        color: "#c4553f",
        fields: fields(
          ["FIRSTNAME", "FirstName"],
          ["LASTNAME", "LastName"],
          ["COMMENTTEXT", "Text"],
          date("CREATEDON", "PostDate"),
        ),
      },
    ],
    slider: "all",
    whenEmpty: () =>
      text(
        "map_onlyLocated",
        "This map shows only reports that were sent with a name and the device's position.",
      ),
    view: showExtent_Voxtrel,
  },
  palliskLocation: {
    id: 33,
    text: "Location",
    layerId: "locationLayer",
    service: "centres",
    sublayers: [
      { label: "Centre", color: "#7a3fa0", fields: fields(["CENTRE", "Centre"], ["ADDRESS", "Address"]) },
    ],
  },
} satisfies Record<string, SocialLayer>;

/** Around all matching posts, whenever they were written. Several at one point leave the view. */
export async function zoomToLocation(
  page: GeoPageContext,
  service: MapService,
  where: string,
): Promise<ViewSpec | undefined> {
  const found = (await queryLayer(page, layerPath(service), { where, outFields: ["LAT", "LON"] })) ?? [];
  const extent = extentOf(found);
  if (isEmpty(extent)) return undefined;
  if (found.length === 1) return { extent: buffer(extent, 1) };
  return getWidth(extent) + getHeight(extent) > 0 ? { extent, whole: true } : undefined;
}
