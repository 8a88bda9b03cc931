import type { PopupChart, PopupField } from "../page-state";

/** Each is a name, or a name with its label and decimal places. */
export const fields = (
  ...named: (string | [name: string, label?: string, places?: number] | PopupField)[]
): PopupField[] =>
  named.map((field) => {
    if (typeof field === "string") return { name: field };
    return Array.isArray(field) ? { name: field[0], label: field[1], places: field[2] } : field;
  });

export const date = (name: string, label?: string): PopupField => ({ name, label, kind: "date" });

/** Over the attributes of these names. A list that grows later is read when the popup opens. */
export const chart = (
  type: PopupChart["type"],
  names: readonly string[],
  labels: Record<string, string> = {},
): PopupChart => ({
  type,
  values: (attributes) =>
    [...new Set(names)].map((name) => [
      Object.hasOwn(labels, name) ? String(labels[name]) : name,
      attributes[name],
    ]),
});
