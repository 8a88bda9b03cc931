/*
 * Draws points as cluster pins on an OpenLayers vector layer and opens a popup for a clicked one.
 * New points or a new resolution lead through onViewChange to group, which writes a clusterId on
 * the points themselves; a click finds the members again by that id. The pins and the dots of the
 * clicked cluster share one source, so a regrouping removes both.
 */
import type { Coordinate } from "ol/coordinate";
import Feature from "ol/Feature";
import MultiPoint from "ol/geom/MultiPoint";
import Point from "ol/geom/Point";
import VectorLayer from "ol/layer/Vector";
import VectorSource from "ol/source/Vector";
import CircleStyle from "ol/style/Circle";
import Fill from "ol/style/Fill";
import Style from "ol/style/Style";
import { type DataLayer, type GeoPageContext, zIndex } from "../page-context";
import type { PopupTemplate } from "../page-state";
import { showAlert } from "../requests";
import { hasSize } from "../view";
import { type ClusterEdition, makeTopicDetail } from "./cluster-editions";
import { type Cluster, type ClusterPoint, group } from "./grouping";
import { type Pins, pinStyle, standardPins } from "./pins";

export interface ClusterOptions {
  id: string;
  edition: ClusterEdition;
  /** In pixels: how near a point must be to a cluster's centre. */
  distance?: number;
  pins?: Pins;
  singleTemplate: PopupTemplate;
}

const singleSymbol = new Style({ image: new CircleStyle({ radius: 3, fill: new Fill({ color: "#888" }) }) });

/** Shows points as counted pins, groups them anew at each level, and lists a clicked pin's members in the popup. */
export class ClusterLayer implements DataLayer {
  readonly id;
  readonly requests = new AbortController();
  private readonly source = new VectorSource();
  readonly drawing = new VectorLayer({
    className: "pins",
    source: this.source,
    zIndex: zIndex.pins,
    updateWhileInteracting: true,
  });
  private data: ClusterPoint[] = [];
  /** For which the points are grouped, in metres a pixel. */
  private resolution?: number;
  /** The members of the cluster that was clicked last, as one feature. */
  private singles?: Feature;

  constructor(
    private readonly page: GeoPageContext,
    private readonly options: ClusterOptions,
  ) {
    this.id = options.id;
  }

  setPoints(points: ClusterPoint[]) {
    this.data = points;
    // Forgets the old resolution; otherwise onViewChange would return early at an unchanged zoom
    // and leave the old pins standing.
    this.resolution = undefined;
    this.onViewChange();
  }

  onViewChange() {
    const { map } = this.page;
    const resolution = map.getView().getResolution() ?? 1;
    // Panning keeps the resolution and therefore the pins. Without a map size nothing is recorded,
    // so a later call with a size still groups the points.
    if (!hasSize(map) || this.resolution === resolution) return;
    this.resolution = resolution;
    // The clear below takes the dots out with the pins. A kept reference would make clearSingles
    // remove a feature that the source no longer holds.
    this.singles = undefined;
    const clusters = group(this.data, resolution, this.options.distance || 50);
    this.source.clear(true);
    this.source.addFeatures(clusters.map((cluster) => this.toFeature(cluster)));
  }

  private toFeature(cluster: Cluster) {
    const feature = new Feature({
      geometry: new Point([cluster.x, cluster.y]),
      clusterId: cluster.clusterId,
    });
    feature.setId(cluster.clusterId);
    feature.setStyle(pinStyle(this.options.pins ?? standardPins, cluster));
    return feature;
  }

  opens = () => true;

  rowExtents = () => this.data.map(({ x, y }) => [x, y, x, y]);

  onClick([feature]: Feature[], at: Coordinate = [0, 0]) {
    const { edition, singleTemplate: template } = this.options;
    const clusterId = feature?.get("clusterId");
    // The dots carry the clusterId too, so a click on them finds the same members as a click on
    // the pin.
    const members = this.data.filter((point) => point.clusterId === clusterId);
    this.clearSingles();
    // The limit itself is allowed: with maxSingles at 1000, 1000 members open and 1001 give the
    // alert. Dots of an earlier click are already gone by then.
    if (members.length > edition.maxSingles)
      return void showAlert(
        `Sorry, that cluster contains more than ${edition.maxSingles} points. Zoom in for more detail.`,
      );
    this.singles = new Feature({ geometry: new MultiPoint(members.map(({ x, y }) => [x, y])), clusterId });
    this.singles.setStyle(singleSymbol);
    this.source.addFeature(this.singles);
    const summary = edition.summarize?.(members.map(({ attributes }) => attributes));
    // Puts a member's details together when its index is asked for, while the summary is worked
    // out once for the click.
    const page = (index: number) => ({
      attributes: makeTopicDetail(members[index]?.attributes ?? {}, summary),
      template,
    });
    this.page.state.set({
      popup: { at: feature?.getGeometry()?.getClosestPoint(at) ?? at, count: members.length, page },
    });
  }

  clearSingles() {
    if (this.singles) this.source.removeFeature(this.singles);
    this.singles = undefined;
  }
}
