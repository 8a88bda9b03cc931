/*
 * Edits a list of mail addresses whose state belongs to the parent: each change goes out through
 * `onChange` as a complete new value, chips and typed text together. A separator at the end of the
 * text and the Enter key both lead to `end`, which either makes a chip or leaves the text for
 * correction and shows a message.
 */
import { Pill, PillsInput } from "@mantine/core";
import { plainAddress } from "../../../contract/contact-rules";
import { onShowMsgDialog } from "../../common/screen/dialogs";
import { isEnter } from "../../common/typed/composed-words";
import { IsValidEmail } from "../../common/typed/validators";

export interface Emails {
  chips: string[];
  /** What stands in the field and is no chip yet. */
  typed: string;
}

export const noEmails: Emails = { chips: [], typed: "" };

interface Props {
  id: string;
  value: Emails;
  onChange(value: Emails): void;
}

/** Mail addresses as chips. Enter, a blank or a comma ends one. */
export function EmailChips({ id, value, onChange }: Props) {
  const { chips, typed } = value;
  // A separator counts only at the end and after another character: "x," passes "x" on, a lone ","
  // just stays in the field, and "x,y" is not split. The Set drops a repeated address, which also
  // keeps the chips' React keys unique.
  const end = (text: string) => {
    const address = plainAddress(text);
    if (IsValidEmail(address)) return onChange({ chips: [...new Set([...chips, address])], typed: "" });
    onChange({ chips, typed: address });
    void onShowMsgDialog("Please enter valid email id !");
  };
  return (
    <PillsInput id={id} label="Please Enter Valid Email Id" required>
      <Pill.Group>
        {chips.map((address) => (
          <Pill
            key={address}
            withRemoveButton
            removeButtonProps={{
              title: "Remove",
              "aria-label": `Remove: ${address}`,
              "aria-hidden": false,
              tabIndex: 0,
            }}
            onRemove={() => onChange({ typed, chips: chips.filter((chip) => chip !== address) })}
          >
            {address}
          </Pill>
        ))}
        <PillsInput.Field
          className="email_search"
          inputMode="email"
          autoCapitalize="none"
          value={typed}
          // A phone's keyboard does not tell which key was pressed, so the text is looked at.
          onChange={({ currentTarget: { value: text } }) =>
            /[^ ,][ ,]$/.test(text) ? end(text.slice(0, -1)) : onChange({ chips, typed: text })
          }
          onKeyDown={(event) => {
            if (!isEnter(event)) return;
            // Otherwise Enter could also submit a form around the field.
            event.preventDefault();
            end(typed);
          }}
        />
      </Pill.Group>
    </PillsInput>
  );
}
