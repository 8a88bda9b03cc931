/*
 * Draws a table question as radio buttons, one choice to a row: as a real table on a wide screen,
 * and as folding rows on a narrow one. Both layouts share one radio, which reads its state from
 * the given answer and passes the new answer, built by chooseCell, to onAnswer. No choice is kept
 * here, so a change of layout loses none.
 */
import { Radio } from "@mantine/core";
import { useMediaQuery } from "@mantine/hooks";
import { plainText } from "../../common/texts/labels";
import { Markup } from "../../common/texts/markup";
import { chooseCell } from "./answers";
import type { TableQuestion } from "./definition";
import type { FieldProps } from "./question-fields";

type Props = FieldProps<TableQuestion>;
type Row = TableQuestion["rows"][number];

/**
 * Cells carry the id of their column, so the heading is found by id and not by position; an
 * unknown id gives an empty text.
 */
const columnLabel = ({ columns }: TableQuestion, columnId: number) =>
  columns.find(({ id }) => id === columnId)?.label ?? "";

function CellRadio({
  question,
  given,
  onAnswer,
  row,
  cell,
  label,
}: Props & { row: Row; cell: Row["cells"][number]; label?: string }) {
  // Without a visible label, as in the wide table, the radio is named for screen readers by row
  // and column, for example "Insults: Often".
  return (
    <Radio
      size="md"
      name={row.code}
      value={String(cell.id)}
      label={label && <Markup>{label}</Markup>}
      aria-label={label ? undefined : plainText(`${row.label}: ${columnLabel(question, cell.columnId)}`)}
      checked={given.chosen.includes(cell.id)}
      onChange={() => onAnswer(chooseCell(question, given, cell.id))}
    />
  );
}

function FoldedRows(props: Props) {
  const { question, given } = props;
  return question.rows.map((row) => {
    // Shown in the summary, so that the choice can be read while the row is folded.
    const chosen = row.cells.find(({ id }) => given.chosen.includes(id));
    return (
      <details key={row.code} className="survey-row">
        <summary>
          <Markup>{row.label}</Markup>
          {chosen && (
            <b>
              <Markup>{columnLabel(question, chosen.columnId)}</Markup>
            </b>
          )}
        </summary>
        {row.cells.map((cell) => (
          <div key={cell.id} className="survey-option">
            <CellRadio {...props} row={row} cell={cell} label={columnLabel(question, cell.columnId)} />
          </div>
        ))}
      </details>
    );
  });
}

/** One choice a row. A narrow screen shows the rows alone, and each opens to its choices. */
export function ChoiceTable(props: Props) {
  // Reads the screen width during the first render already; otherwise a narrow screen would
  // briefly get the wide table.
  const isNarrow = useMediaQuery("(max-width: 600px)", undefined, { getInitialValueInEffect: false });
  if (isNarrow) return <FoldedRows {...props} />;
  const { columns, rows } = props.question;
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
              <td key={cell.id}>
                <CellRadio {...props} row={row} cell={cell} />
              </td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  );
}
