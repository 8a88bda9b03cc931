import bundle from "./nls/Resourcebundle.json";

export type MapLabels = typeof bundle.root;

const files = import.meta.glob<Partial<MapLabels>>("./nls/*/Resourcebundle.json", { import: "default" });

/** The maps' texts in a locale such as "pt-pt": English, under its language's texts, under its own. No page asks yet. */
export async function mapLabels(locale: string): Promise<MapLabels> {
  const code = locale.toLowerCase();
  const flagged = [code.split("-")[0] ?? "", code].filter((name) => Object.hasOwn(bundle, name));
  const overlays = await Promise.all(flagged.map((name) => files[`./nls/${name}/Resourcebundle.json`]?.()));
  return Object.assign({}, bundle.root, ...overlays);
}
