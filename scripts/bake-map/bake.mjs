// Bakes the built-in basemap into service/geo/data. NOTICE.md there says how to run it.
import { bakeAreas } from "./areas.mjs";
import { bakeEarth } from "./earth.mjs";
import { bakePlaces } from "./places.mjs";
import { bakeTiles } from "./tiles.mjs";

bakePlaces();
bakeAreas();
bakeTiles();
await bakeEarth();
