/*
 * Lists the responses to a concern with date, author and action and, where there is one, a comment
 * and a note. The caller decides what can be done with them: given onEdit, each response gets a
 * button that passes it back; without it the list is for reading only. An empty list is replaced
 * by a short message.
 */
import { ActionIcon } from "@mantine/core";
import { IconPencil } from "@tabler/icons-react";
import { text } from "../../common/labels";
import type { Response } from "./case-requests";

export interface ResponsesProps {
  responses: Response[];
  /** To change one, or to open the closed case again: see the status. */
  onEdit?(response: Response): void;
  /** The line below a response. */
  noteOf(response: Response): string | undefined;
}

/**
 * The label for screen readers adds the type of the response, since the buttons of a list would
 * otherwise all sound the same. The tooltip stays short.
 */
export function EditResponseButton({
  response,
  onEdit,
}: {
  response: Response;
  onEdit(response: Response): void;
}) {
  const edit = text("inbox_editresponses", "Edit Responses");
  return (
    <ActionIcon
      variant="subtle"
      size={34}
      title={edit}
      aria-label={`${edit}: ${response.replyType}`}
      onClick={() => onEdit(response)}
    >
      <IconPencil size={18} />
    </ActionIcon>
  );
}

/** What was done about the concern so far. */
export function ResponseList({ responses, onEdit, noteOf }: ResponsesProps) {
  if (responses.length === 0)
    return <p className="no-responses">{text("default_norecordsfount", "No Records Found")}</p>;
  return (
    <ul className="response-list">
      {responses.map((response) => {
        // Asked once for each response on each render; undefined or an empty text leaves the
        // paragraph out altogether.
        const note = noteOf(response);
        return (
          <li key={response.voxtrelHirachyId}>
            <p className="response-by">
              <span>{response.replyOn}</span> <span>{response.teacherFullName}</span>
            </p>
            <p className="response-action">
              {response.replyType}
              {onEdit && <EditResponseButton response={response} onEdit={onEdit} />}
            </p>
            {response.replyComment && <p className="response-comment">{response.replyComment}</p>}
            {note && <p className="response-note">{note}</p>}
          </li>
        );
      })}
    </ul>
  );
}
