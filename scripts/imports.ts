import { readdirSync, readFileSync } from "node:fs";
import { dirname, join, posix, resolve } from "node:path";

/** Imports run one way: pages, frame and parts to common to contract; subjects of the service to its ground. */
const root = resolve(import.meta.dirname, "..");
/** What the subjects of the service stand on: each folder imports only from earlier ones. */
const ground = ["tables", "core", "reference", "files", "identity", "requests"];

/** A subject takes from another only its shared.ts. */
const isSharedFile = (path: string, depth: number) => path.split("/").slice(depth).join("/") === "shared";

function mayImport(from: string, to: string): boolean {
  const [side, area = "", subject] = from.split("/");
  const [otherSide, otherArea = "", otherSubject] = to.split("/");
  if (side === "contract") return otherSide === "contract";
  if (side !== "client" && side !== "service") return true;
  if (otherSide === "contract") return true;
  // The programs that start the service build the pages, or serve them unbuilt.
  if (side === "service" && otherSide === "build") return !subject;
  // The manual is also shown as a page.
  if (side === "client" && otherSide === "docs") return true;
  // A test may try a page's requests on the service.
  if (otherSide !== side) return from.includes(".test.");
  if (side === "client") {
    if (area === "common") return ["common", "messages"].includes(otherArea);
    if (area === "parts") return ["parts", "common", "assets"].includes(otherArea);
    // The pages at the top of the address space only name the screen of a subject.
    if (otherArea !== "pages" || !subject) return true;
    if (area === "pages" && otherSubject === subject) return true;
    return !["frame", "messages"].includes(area) && isSharedFile(to, 3);
  }
  // What stands directly in service/ puts the subjects together; tests and the demo start use all of it.
  if (!subject || ["testing", "demo"].includes(area) || from.includes(".test.")) return true;
  if (otherArea === area) return true;
  if (ground.includes(area)) return ground.slice(0, ground.indexOf(area)).includes(otherArea);
  return ground.includes(otherArea) || isSharedFile(to, 2);
}

/** Components in parts/ know no endpoint. */
const callsService = (from: string, source: string) =>
  from.startsWith("client/parts/") && /\b(callRestWebService|useService)\(/.test(source);

const faults: string[] = [];
for (const folder of ["client", "contract", "service"])
  for (const file of readdirSync(join(root, folder), { recursive: true, encoding: "utf8" })) {
    if (!/\.tsx?$/.test(file)) continue;
    const from = posix.join(folder, file.replaceAll("\\", "/"));
    const source = readFileSync(join(root, from), "utf8");
    if (callsService(from, source)) faults.push(`${from} must not call the service`);
    for (const [, target = ""] of source.matchAll(/(?:from|import)\s*\(?"(\.[^"]+)"/g)) {
      const to = posix.join(dirname(from), target);
      if (!mayImport(from, to)) faults.push(`${from} must not import ${to}`);
    }
  }

if (faults.length > 0) {
  console.error(faults.join("\n"));
  process.exit(1);
}
