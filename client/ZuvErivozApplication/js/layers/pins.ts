import Fill from "ol/style/Fill";
import Icon from "ol/style/Icon";
import Style from "ol/style/Style";
import Text from "ol/style/Text";
import blue from "../../images/BluePin1LargeB.svg";
import green from "../../images/GreenPin1LargeB.svg";
import red from "../../images/RedPin1LargeB.svg";
import yellow from "../../images/YellowPin1LargeB.svg";
import type { Cluster } from "./grouping";

/** A count on a bound belongs to the lower class. */
export type Pins = { upTo: number; size: number; image: Icon }[];

const pictureSize = 200;

const pins = (...classes: [upTo: number, src: string, size: number][]): Pins =>
  classes.map(([upTo, src, size]) => ({
    upTo,
    size,
    image: new Icon({ src, scale: size / pictureSize, anchor: [0.5, 0.94] }),
  }));

export const standardPins = pins([100, blue, 50], [1000, green, 64], [5000, yellow, 72], [Infinity, red, 80]);
export const verranoPins = pins([50, red, 50], [500, yellow, 72], [Infinity, green, 80]);
export const operatorPins = pins([500, blue, 50], [1000, green, 64], [2500, yellow, 72], [Infinity, red, 80]);

const black = new Fill({ color: "#000" });

/** The pin's tip stands on the cluster's centre, and the count in its head. */
export function pinStyle(classes: Pins, { clusterCount, clusterId }: Cluster): Style {
  const { image, size = 0 } = classes.find(({ upTo }) => clusterCount <= upTo) ?? {};
  const font = `600 ${clusterCount > 9999 ? 10 : size > 50 ? 12 : 11}px system-ui, sans-serif`;
  const text =
    clusterCount > 1
      ? new Text({ text: String(clusterCount), font, fill: black, offsetY: 1 - size * 0.46 })
      : undefined;
  return new Style({ image, text, zIndex: clusterId });
}
