import type { ConfigurePage } from "../../../../contract/dashboards";
import { orEmpty } from "../../../../contract/panels";
import { today } from "../../../common/texts/days";
import type { Option } from "../../../parts/form/options";
import type { ChartData, Rows } from "../engine/binding";

/** A field of the input bar or of a panel's filters, with what it holds. */
export type Input = { code: string; label: string } & (
  | { date: string; options?: undefined }
  | { options: Option[]; chosen: string[] }
);

const optionsOf = (rows: Rows): Option[] =>
  rows
    .filter((row) => row.length > 0)
    .map(([value, label]) => ({ value: orEmpty(value?.columnData), label: orEmpty(label?.columnData) }));
const valuesOf = (options: Option[]) => options.map(({ value }) => value);
const isAllMarker = (option?: Option) => option?.value === "ALL" || option?.value === "-1";

function inputOf({ titleCode: code, titleDisplay: label }: ConfigurePage, rows: Rows = []): Input {
  const last = rows.at(-1);
  if (code === "PINPUT1")
    return { code, label, date: last?.[0]?.columnData ?? today().replace(/\/\d\d\//, "/01/") };
  if (code === "PINPUT2") return { code, label, date: last?.[1]?.columnData ?? today() };
  const all = optionsOf(rows);
  if (!isAllMarker(all[0])) return { code, label, options: all, chosen: valuesOf(all.slice(0, 1)) };
  const options = all.filter((option) => !isAllMarker(option));
  return { code, label, options, chosen: valuesOf(options) };
}

/** The input bar as it starts. */
export const inputsOf = (rows: ConfigurePage[], data: ChartData) =>
  rows
    .filter(({ titleCode, showGraph }) => titleCode.startsWith("PINPUT") && showGraph === "Y")
    .map((row) => inputOf(row, data.get(row.titleCode)));

/** How a request names its five lists. */
const listNames = ["text", "parameter4", "parameter5", "parameter6", "parameter7"] as const;
type Lists = Record<(typeof listNames)[number], string>;

/** The filters of one panel that leave a choice, as far as `asked` chose them. The first cell's heading names each. */
export const filtersOf = (data: ChartData, asked: Lists) =>
  listNames.flatMap((name, i): Input[] => {
    const code = `FILTER${i + 1}`;
    const rows = data.get(code) ?? [];
    const first = rows[0]?.[0];
    if (rows.length < 2 || !first || first.columnData === null || first.columnData === "null") return [];
    const options = optionsOf(rows);
    const listed = asked[name].split(",");
    const chosen = valuesOf(options).filter((value) => asked[name] === "-1" || listed.includes(value));
    return [{ code, label: first.columnName, options, chosen }];
  });

export function dateIn(inputs: Input[], code: string) {
  const input = inputs.find((one) => one.code === code);
  return input && !input.options ? input.date : undefined;
}

export const datesOf = (inputs: Input[]) => ({
  fromDate: dateIn(inputs, "PINPUT1") ?? "null",
  toDate: dateIn(inputs, "PINPUT2") ?? "null",
});

const allLists: Lists = {
  text: "-1",
  parameter4: "-1",
  parameter5: "-1",
  parameter6: "-1",
  parameter7: "-1",
};

/** The five lists of a request: "-1" for one that is wholly chosen, else what is chosen. `missing` has those without a field. */
export function listsOf(inputs: Input[], prefix: "PINPUT" | "FILTER", missing = allLists): Lists {
  const list = (name: keyof Lists, i: number) => {
    const input = inputs.find(({ code }) => code === prefix + (prefix === "PINPUT" ? i + 3 : i + 1));
    if (!input?.options) return missing[name];
    if (input.chosen.length === input.options.length) return "-1";
    return valuesOf(input.options)
      .filter((value) => input.chosen.includes(value))
      .join();
  };
  return Object.fromEntries(listNames.map((name, i) => [name, list(name, i)])) as Lists;
}
