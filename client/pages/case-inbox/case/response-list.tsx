/*
 * Lists the recorded responses of a case, with a pencil on those that can be acted on. The list
 * decides nothing itself: it asks `editOf` for each response, and the answer is both the
 * permission and the click handler.
 */
import { IconPencil } from "@tabler/icons-react";
import { useSteadyField } from "../../../common/screen/steady-field";
import { text } from "../../../common/texts/labels";
import { IconButton } from "../../../parts/icon-button";
import type { Response } from "./case-requests";
import type { RecordedResponse } from "./use-case";

export interface ResponsesProps {
  responses: RecordedResponse[];
  /** What its pencil does: it changes the response, or opens the closed case again. Without one there is no pencil. */
  editOf(response: Response): (() => void) | undefined;
}

/**
 * Takes one response, not the list, so the button can be used in other layouts of the responses as
 * well.
 */
type EditProps = Pick<ResponsesProps, "editOf"> & { response: Response };

export function EditResponseButton({ response, editOf }: EditProps) {
  // Called on every render just to learn whether there is a pencil, so `editOf` must only return
  // the action and never carry it out.
  const onEdit = editOf(response);
  if (!onEdit) return null;
  const label = text("inbox_editresponses", "Edit Responses");
  return <IconButton icon={IconPencil} label={label} subject={response.replyType} onClick={onEdit} />;
}

/** What was done about the concern so far. */
export function ResponseList({ responses, editOf }: ResponsesProps) {
  // Stays above the early return: React needs the same hooks in each render, also when the list
  // goes from empty to filled.
  useSteadyField(responses.length);
  if (responses.length === 0)
    return <p className="no-responses">{text("default_norecordsfount", "No Records Found")}</p>;
  return (
    <ul className="response-list">
      {responses.map((response) => (
        <li key={response.voxtrelHirachyId}>
          <p className="response-by">
            <span>{response.replyOn}</span> <span>{response.teacherFullName}</span>
          </p>
          <p className="response-action">
            {response.replyType}
            <EditResponseButton response={response} editOf={editOf} />
          </p>
          {response.replyComment && <p className="response-comment">{response.replyComment}</p>}
          {response.note && <p className="response-note">{response.note}</p>}
        </li>
      ))}
    </ul>
  );
}
