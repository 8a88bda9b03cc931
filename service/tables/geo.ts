import { index, integer, jsonb, pgTable, text } from "drizzle-orm/pg-core";
import type { Attributes, Geometry } from "../../contract/map-services";
import { project } from "./clients";
import { id, moment } from "./columns";

/** The rows of all map layers. service/geo/layers.ts lists the layers and their fields. */
export const mapFeature = pgTable(
  "map_feature",
  {
    id: id(),
    layer: text().notNull(),
    /** None for the countries, which are everybody's. */
    projectId: integer().references(() => project.id),
    /** The value of the layer's date field, by which the time slider filters too. */
    time: moment(),
    attributes: jsonb().$type<Attributes>().notNull(),
    geometry: jsonb().$type<Geometry>(),
  },
  (t) => [index().on(t.layer, t.projectId, t.id)],
);
