import { readdirSync, rmSync } from "node:fs";
import { join, resolve } from "node:path";

/** A new migration is compared with the newest snapshot alone: the one that it has replaced goes. */
const folder = resolve(import.meta.dirname, "../service/migrations/meta");
const snapshots = readdirSync(folder).filter((file) => file.endsWith("_snapshot.json"));
for (const file of snapshots.sort().slice(0, -1)) rmSync(join(folder, file));
