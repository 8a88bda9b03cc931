/*
 * Draws the buttons for the next step in a case. What the tab allows decides which of them exist,
 * and the work object supplies what they do: asking and responding open a form through write,
 * while junk and restore call their function directly. Until the case is in view, each button that
 * is drawn stays disabled.
 */
import { Button } from "@mantine/core";
import { IconArrowBackUp, IconMessageQuestion, IconPlus, IconTrash } from "@tabler/icons-react";
import { text } from "../../../common/texts/labels";
import { useKind } from "../inbox-kind";
import type { Status } from "../statuses";
import type { Work } from "./use-case-work";

interface Props {
  status: Status;
  /**
   * Its writing value is set while a form is open, and the question button is then left out. The
   * other buttons do not depend on it.
   */
  work: Work;
  /** Nobody decides over a case that is not in view yet. */
  isShown: boolean;
  /**
   * Concerns the question button alone, which needs isShown as well.
   */
  mayAsk: boolean;
}

/** What can be done next. It stays at hand while a long case is read. */
export function CaseActions({ status, work, isShown, mayAsk }: Props) {
  // What a tab does not allow is not drawn at all, whereas isShown and mayAsk only disable.
  const { can } = useKind().tabs[status];
  return (
    <div id="teacherActionButtonArea" className="case-actions">
      {can.ask && !work.writing && (
        <Button
          variant="default"
          leftSection={<IconMessageQuestion size={19} />}
          disabled={!isShown || !mayAsk}
          id="btnRequestForMoreInfo"
          data-button-name="inboxPageMoreInfo"
          onClick={() => work.write({ kind: "question" })}
        >
          {text("inbox_teacher_btnmoreinfo", "Request more info")}
        </Button>
      )}
      {can.junk && (
        <Button
          variant="default"
          leftSection={<IconTrash size={19} />}
          disabled={!isShown}
          id="btnMarkasJunk"
          data-button-name="inboxPageMarkJunk"
          onClick={work.junk}
        >
          {text("inbox_markjunk", "Mark as Junk")}
        </Button>
      )}
      {can.respond && (
        <Button
          leftSection={<IconPlus size={19} />}
          disabled={!isShown}
          id="btnAddResponses"
          data-button-name="inboxPageAddResponses"
          onClick={() => work.write({ kind: "response" })}
        >
          {text("inbox_addresponses", "Add Responses")}
        </Button>
      )}
      {can.restore && (
        <Button
          id="btnUndo"
          leftSection={<IconArrowBackUp size={19} />}
          disabled={!isShown}
          onClick={work.restore}
        >
          {text("inbox_undo", "Undo")}
        </Button>
      )}
    </div>
  );
}
