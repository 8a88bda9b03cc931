import { hasOtherAddress, mayBeOther } from "../../../contract/member-rules";
import type { PersonRecord } from "../../../contract/people";
import { confirm, showDialog } from "../../common/screen/dialogs";
import { text } from "../../common/texts/labels";
import { consequences, updateQuestion } from "./messages";
import type { PersonValues } from "./person-rules";

type Edited = Pick<PersonValues, "firstName" | "lastName" | "email" | "grade" | "active">;

const entryOf = ({ firstName, lastName, email }: Omit<Edited, "grade" | "active">) =>
  `${firstName} ${lastName}, ${email}`;

/** With another address, whoever was mailed at the earlier one may have come in, whatever the name is. */
function whoseQuestion(record: PersonRecord, values: Edited) {
  if (!hasOtherAddress(record, values)) return text("people_isSamePerson", "Is this still the same person?");
  const name = `${values.firstName} ${values.lastName}`;
  return text("people_wasTheirAddress", "Did {address} belong to {name}?", { address: record.email, name });
}

/** With Cancel, since either answer changes whose account it is. */
async function askWhose(record: PersonRecord, values: Edited) {
  const before = text("people_entryBefore", "Before: {entry}", { entry: entryOf(record) });
  const after = text("people_entryAfter", "Now: {entry}", { entry: entryOf(values) });
  const hints = [
    text("people_samePerson", "Yes: The account stays, with any reports."),
    text("people_otherPerson", "No: It is closed, and {name} is invited to a new one.", {
      name: `${values.firstName} ${values.lastName}`,
    }),
  ];
  return showDialog({
    id: "confirmModel",
    title: whoseQuestion(record, values),
    message: [before, after, ...consequences([record], values)].join("\n"),
    hint: hints.join("\n"),
    buttons: {
      "": text("default_cancel", "Cancel"),
      no: text("default_no", "No"),
      yes: text("default_yes", "Yes"),
    },
  });
}

/** Asks before an entry is changed: whether at all, or whose it is from now on. Nothing where it is to stay as it is. */
export async function confirmChange(record: PersonRecord, values: Edited, question?: string) {
  if (!mayBeOther(record, values))
    return (await confirm(updateQuestion([record], values, question))) ? {} : undefined;
  const answer = await askWhose(record, values);
  return answer ? { isSamePerson: answer === "yes" } : undefined;
}
