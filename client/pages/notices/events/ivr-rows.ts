export interface IvrRow {
  /** 0 while the option is not stored. */
  resolutionId: number;
  resolutionName: string;
  /** "0" while nothing is chosen. */
  followUp: string;
  parentId: number;
  /** The option as it was loaded or last saved. */
  before?: IvrRow;
  /** It was sent without a success: what is stored may differ from what was loaded. */
  isUnsettled?: boolean;
}

export const blankRow = (isFirst: boolean): IvrRow => ({
  resolutionId: 0,
  resolutionName: "",
  followUp: isFirst ? "N" : "0",
  parentId: 0,
});

/** The others keep what was typed into them. The first row can only hold a top-level choice. */
export function withoutRow(rows: IvrRow[], at?: number): IvrRow[] {
  const others = rows.filter((_, i) => i !== at);
  if (at !== 0) return others;
  const first = others.find(({ followUp }) => followUp !== "Y") ?? blankRow(true);
  return [{ ...first, followUp: "N" }, ...others.filter((row) => row !== first)];
}

export const parentOf = ({ followUp, parentId }: IvrRow) => (followUp === "Y" ? parentId : 0);

export const sentOption = (row: IvrRow, eventId: number) => ({
  eventId,
  followUp: row.followUp === "Y" ? ("Y" as const) : ("N" as const),
  parentId: parentOf(row),
  resolutionId: row.resolutionId,
  resolutionName: row.resolutionName,
});

export const isChanged = ({ before, ...row }: IvrRow) =>
  !before || row.isUnsettled || JSON.stringify(sentOption(row, 0)) !== JSON.stringify(sentOption(before, 0));

/** How many options stand above a row; Infinity where they form a circle. */
export function depthOf(row: IvrRow, rows: IvrRow[]): number {
  let depth = 0;
  for (let id = parentOf(row); id !== 0; depth++) {
    if (depth > rows.length) return Number.POSITIVE_INFINITY;
    const parent = rows.find(({ resolutionId }) => resolutionId === id);
    id = parent ? parentOf(parent) : 0;
  }
  return depth;
}

/** The first fault of the rows, whose names are trimmed already. */
export function faultOf(rows: IvrRow[]): string | undefined {
  for (const { resolutionName, followUp, parentId } of rows) {
    if (!resolutionName) return "Please insert the IVR options";
    if (followUp === "0") return "Please select the follow up";
    if (followUp === "Y" && parentId === 0) return "Please select the parent";
  }
  for (const row of rows) {
    const twin = rows.findIndex((other) => other !== row && other.resolutionName === row.resolutionName);
    if (twin >= 0) return `Duplicate Resolution Option name found on ${twin + 1} row`;
  }
  if (rows.some((row) => !Number.isFinite(depthOf(row, rows))))
    return "An option cannot follow itself or one of its own follow-ups.";
}
