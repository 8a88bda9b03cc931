import { Radio } from "@mantine/core";
import { useMediaQuery } from "@mantine/hooks";
import { plainText } from "../../common/labels";
import { Markup } from "../../common/markup";
import { chooseCell } from "./answers";
import type { TableQuestion } from "./definition";
import type { FieldProps } from "./question-fields";

/** One choice a row. A narrow screen shows the rows alone, and each opens to its choices. */
export function ChoiceTable({ question, given, onAnswer }: FieldProps<TableQuestion>) {
  const isNarrow = useMediaQuery("(max-width: 600px)", undefined, { getInitialValueInEffect: false });
  const { columns, rows } = question;
  const columnLabel = (columnId: number) => columns.find(({ id }) => id === columnId)?.label ?? "";
  type Cell = (typeof rows)[number]["cells"][number];
  const radio = (row: (typeof rows)[number], cell: Cell, label?: string) => (
    <Radio
      size="md"
      name={row.code}
      value={String(cell.id)}
      label={label && <Markup>{label}</Markup>}
      aria-label={label ? undefined : plainText(`${row.label}: ${columnLabel(cell.columnId)}`)}
      checked={given.chosen.includes(cell.id)}
      onChange={() => onAnswer(chooseCell(question, given, cell.id))}
    />
  );
  if (isNarrow)
    return rows.map((row) => {
      const chosen = row.cells.find(({ id }) => given.chosen.includes(id));
      return (
        <details key={row.code} className="survey-row">
          <summary>
            <Markup>{row.label}</Markup>
            {chosen && (
              <b>
                <Markup>{columnLabel(chosen.columnId)}</Markup>
              </b>
            )}
          </summary>
          {row.cells.map((cell) => (
            <div key={cell.id} className="survey-option">
              {radio(row, cell, columnLabel(cell.columnId))}
            </div>
          ))}
        </details>
      );
    });
  return (
    <table id="SubOptionTable" className="survey-table">
      <thead>
        <tr>
          <td />
          {columns.map(({ id, label }) => (
            <th key={id} scope="col">
              <Markup>{label}</Markup>
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {rows.map((row) => (
          <tr key={row.code}>
            <th scope="row">
              <Markup>{row.label}</Markup>
            </th>
            {row.cells.map((cell) => (
              <td key={cell.id}>{radio(row, cell)}</td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  );
}
