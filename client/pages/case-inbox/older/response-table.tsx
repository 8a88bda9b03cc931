/*
 * Renders responses as a table with one row each, for date, action, comments and author, and adds
 * a column of edit buttons when editOf gives something for at least one of them. The caller's
 * editOf is asked over the list to decide on that column, and is then handed to each button
 * together with its response. An empty list gives the header and a single filler row.
 */
import { text } from "../../../common/texts/labels";
import { EditResponseButton, type ResponsesProps } from "../case/response-list";
import { EmptyRow } from "./empty-row";
import classes from "./tables.module.css";

export function ResponseTable({ responses, editOf }: ResponsesProps) {
  // Header and rows must agree on this, or the columns shift. With no responses it is false, so
  // the table has just the four columns that the empty row spans.
  const hasEdits = responses.some(editOf);
  return (
    <div id="teacherResponseGridContainer" className={classes.box}>
      <table className={classes.responses}>
        <thead>
          <tr>
            <th scope="col">{text("inbox_date", "DATE")}</th>
            <th scope="col">{text("inbox_action", "Action")}</th>
            <th scope="col">{text("inbox_additionalcomments", "Additional Comments")}</th>
            <th scope="col">{text("inbox_by", "BY")}</th>
            {hasEdits && <td />}
          </tr>
        </thead>
        <tbody>
          {responses.map((response) => (
            <tr key={response.voxtrelHirachyId} id={`RESPONSE${response.voxtrelHirachyId}`}>
              <th scope="row" className={classes.date}>
                {response.replyOn}
              </th>
              <td className={classes.action}>{response.replyType}</td>
              <td className={classes.text}>
                {response.replyComment}
                {response.note && <small>{response.note}</small>}
              </td>
              <td className={classes.by}>{response.teacherFullName}</td>
              {hasEdits && (
                <td className={classes.edit}>
                  <EditResponseButton response={response} editOf={editOf} />
                </td>
              )}
            </tr>
          ))}
          {responses.length === 0 && <EmptyRow columns={4} />}
        </tbody>
      </table>
    </div>
  );
}
