import type { ConfigurePage } from "../../contract/dashboards";
import { arranged, englishWords, type Figures, graphData, shape } from "./shape";

export { groupOf, pageRows, showMapBox } from "./rows";
export type { Figures } from "./shape";

/**
 * The `graphWiseData` of a page's chart rows, each shaped for its graph type. `datasets` gives the figures by a row's
 * `procedureName`; the names of the reach-out page stand in default-rows.ts. An unknown one leaves its panel empty.
 */
export const chartData = (
  rows: ConfigurePage[],
  datasets: ReadonlyMap<string, Figures>,
  words = englishWords,
) =>
  rows
    .filter(({ chartFlag }) => chartFlag === "Y")
    .map(({ titleCode, procedureName, defaultGraphType }) => {
      const figures = datasets.get(procedureName ?? "");
      if (!figures) return graphData(titleCode, undefined);
      const table = shape(figures, defaultGraphType, words);
      return graphData(titleCode, table, arranged(figures, defaultGraphType, words));
    });
