/*
 * Edits the register limit and the expiry date of one invite code and sends both in one call. Each
 * value has a checkbox that opens its input, and the limit also serves to stop a code or open it
 * again. Whether the limit is too low or the date is past is worked out anew at each render; both
 * show beside their fields and hold back the save. A value that stays as it was is sent as a
 * marker instead: "-1" for the limit, an empty text for the date.
 */
import { Checkbox, Stack, Text, TextInput } from "@mantine/core";
import type { UseFormReturnType } from "@mantine/form";
import { useForm } from "@mantine/form";
import { useState } from "react";
import { plainNumber } from "../../../contract/contact-rules";
import type { Answer } from "../../../contract/subjects";
import { save } from "../../common/request/save";
import { fromIsoDay, today, toIsoDay } from "../../common/texts/days";
import { text } from "../../common/texts/labels";
import { changeOnceTyped } from "../../common/typed/composed-words";
import { dateComparison } from "../../common/typed/validators";
import { type Detail, DetailList } from "../../parts/detail-list";
import { DateField } from "../../parts/form/date-field";
import { RecordForm } from "../../parts/form/record-form";
import { dialogBoxDisplay, root, saveOptions } from "./messages";

export type InviteCode = Required<Answer<typeof root, "loadInviteCodeList">>["inviteCode"][number];

/**
 * The checkboxes are kept beside the values, so that an input opened but left empty can be told
 * from one that was never opened.
 */
interface Changes {
  changesLimit: boolean;
  limit: string;
  changesDate: boolean;
}

interface Props {
  code: InviteCode;
  /** Opened to stop an active code, or to open a used up one again. Both is done by the limit. */
  isSwitch?: boolean;
  /** The older page has another order and date form, and leaves the checks to the service. */
  isOlder?: boolean;
  onClose(): void;
}

interface FieldProps extends Pick<Props, "code" | "isOlder"> {
  form: UseFormReturnType<Changes & { expiryDate: string }>;
}

/** What a limit does to the code. */
function outcomeOf({ usedLimit: used, active }: InviteCode, limit: string, isOlder?: boolean) {
  // With 3 used, a limit of "5" ends here. The older page gets no sentence for it, but must not go
  // on either, since what follows is about limits that aren't above the used count.
  if (Number(limit) > used)
    return !isOlder && `Register Limit is ${limit} out of which Used Limit is ${used}`;
  // An inactive code gets this hint for an empty limit too, so it stands there before anything is
  // typed.
  if (active !== "Y")
    return text(
      "inviteCode_reopens",
      "Nobody else can register with this code. To open it again, enter a limit above {used}.",
      { used },
    );
  // `Number("")` is 0, so without the first test an unused code would be said to stop although no
  // limit was entered. A limit below the used count gives no sentence here.
  return (
    limit !== "" &&
    Number(limit) === used &&
    text("inviteCode_stops", "With this limit, nobody else can register with this code.")
  );
}

function LimitField({ form, code, isOlder, isTooLow }: FieldProps & { isTooLow: boolean }) {
  // Kept outside the form, because refused text never gets there: the limit stays as it was, and
  // only this flag knows of the attempt.
  const [wasNoNumber, setWasNoNumber] = useState(false);
  // Each click on the checkbox empties the limit, so an unticked limit reaches the save as empty.
  const { changesLimit, limit } = form.values;
  const typeLimit = (typed: string) => {
    // Text that gives NaN, such as "12a", is refused on the newer page. The older one takes over
    // what is typed.
    const isRefused = !isOlder && Number.isNaN(Number(plainNumber(typed)));
    setWasNoNumber(isRefused);
    if (!isRefused) form.setFieldValue("limit", typed);
  };

  const limitLabel = text("inviteCode_limit", "Register Limit");
  // The refused typing is told first, as `isTooLow` speaks of the limit that is still stored from
  // before.
  const limitError = wasNoNumber
    ? text("inviteCode_LimitError", "Please enter a valid number")
    : isTooLow && text("inviteCode_limitTooLow", "Register Limit cannot be less than Used limit");
  return (
    <Stack gap={8}>
      <Checkbox
        id="limit"
        label={limitLabel}
        checked={changesLimit}
        onChange={() => form.setValues({ changesLimit: !changesLimit, limit: "" })}
      />
      <TextInput
        id="limitId"
        aria-label={limitLabel}
        inputMode="numeric"
        maxLength={isOlder ? undefined : 6}
        disabled={!changesLimit}
        value={limit}
        error={Boolean(limitError)}
        aria-describedby="limitError"
        {...changeOnceTyped(plainNumber, typeLimit)}
      />
      <Text id="limitError" role="status" size="sm" fw={600} c={limitError ? "var(--alert)" : "var(--good)"}>
        {limitError || outcomeOf(code, limit, isOlder)}
      </Text>
    </Stack>
  );
}

/**
 * `error` is set after the form's props and replaces theirs, so only `isPast` decides what is
 * shown.
 */
function ExpiryField({
  form,
  format,
  isPast,
}: Pick<FieldProps, "form"> & { format: string; isPast: boolean }) {
  const dateLabel = text("inviteCode_expiryDate", "Expiry Date");
  return (
    <Stack gap={8}>
      <Checkbox id="expiry" label={dateLabel} {...form.getInputProps("changesDate", { type: "checkbox" })} />
      <DateField
        id="txtStartDate"
        aria-label={dateLabel}
        format={format}
        clearable
        disabled={!form.values.changesDate}
        {...form.getInputProps("expiryDate")}
        error={isPast && "Expiry Date cannot be less than current date"}
        errorProps={{ id: "ExpiryDateError", fw: 600 }}
      />
    </Stack>
  );
}

/**
 * The used count stands here because a new limit is measured against it; the older page goes
 * without it.
 */
function CodeFacts({ code, isOlder }: Omit<FieldProps, "form">) {
  const facts: Detail[] = [
    [text("inviteCode_usertype", "User Type"), code.userType],
    [text("inviteCode_code", "Invite Code"), code.inviteCode],
    ...(isOlder ? [] : [["Used Limit", String(code.usedLimit)] satisfies Detail]),
  ];
  return <DetailList details={facts} />;
}

export function InviteCodeForm({ code, isSwitch = false, isOlder, onClose }: Props) {
  // The date is held, compared and sent in this format, so the field and the request have to agree
  // on it.
  const format = isOlder ? "YYYY-MM-DD" : "MM/DD/YYYY";
  // To stop an active code, the limit starts at the used count: with 3 used, "3" is filled in and
  // only has to be confirmed. An inactive code starts empty, since opening it again takes a higher
  // limit that the person must choose.
  const form = useForm({
    initialValues: {
      changesLimit: isSwitch,
      limit: isSwitch && code.active === "Y" ? String(code.usedLimit) : "",
      changesDate: false,
      expiryDate: fromIsoDay(toIsoDay(code.expiryDate) ?? "", format),
    },
  });

  // The date as loaded, in the form's format. Comparing with it tells whether the person has
  // changed the date.
  const { expiryDate: loadedDate } = form.getInitialValues();
  const { changesLimit, limit, changesDate, expiryDate } = form.values;
  // An empty limit is left out, as it would count as 0 and be too low for every used code. A limit
  // equal to the used count is allowed, because that is how a code is stopped.
  const isTooLow = !isOlder && limit !== "" && Number(limit) < code.usedLimit;
  // A date that was already past when loaded is no fault while it is untouched, so the limit of an
  // expired code can still be changed.
  const isPast = !isOlder && expiryDate !== loadedDate && dateComparison(expiryDate, today()) === -1;
  const dialogId = isOlder ? "Error_Alert" : undefined;

  const checkInviteCodeDetails = async () => {
    // Concerns ticked values that were left empty. Only one message is told, the one for the date
    // first, and the form is closed before it.
    const missing =
      (changesDate &&
        !expiryDate &&
        text("inviteCode_expiry_msg", "Please enter the expiry date of the invite code.")) ||
      (changesLimit && !limit && text("inviteCode_limit_msg", "Please enter the limit of the invite code."));
    if (missing) {
      onClose();
      return dialogBoxDisplay(missing, 0, dialogId);
    }
    // Ends without a message, since both faults already stand beside their fields.
    if (isTooLow || isPast) return;
    const body = {
      limit: limit || "-1",
      // Left out where it is as it was: somebody else may have moved it meanwhile.
      expiryDate: expiryDate === loadedDate ? "" : expiryDate,
      inviteCodeId: String(code.inviteCodeId),
    };
    // The form closes only after a successful save; otherwise it stays open with its values for
    // another try.
    if (await save(root, "editInviteCodeDetails", body, saveOptions("editInviteCodeDetails", dialogId)))
      onClose();
  };

  // The two fields go into an array whose order depends on `isOlder`, so React needs a key for
  // each.
  const limitField = <LimitField key="limit" form={form} code={code} isOlder={isOlder} isTooLow={isTooLow} />;
  const dateField = <ExpiryField key="expiry" form={form} format={format} isPast={isPast} />;

  return (
    <RecordForm
      form={form}
      onSave={checkInviteCodeDetails}
      onCancel={onClose}
      saveLabel={text("default_btnyes", "Yes")}
      cancelLabel={text("default_btnno", "No")}
    >
      <CodeFacts code={code} isOlder={isOlder} />
      {isOlder ? [dateField, limitField] : [limitField, dateField]}
    </RecordForm>
  );
}
