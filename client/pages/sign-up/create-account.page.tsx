/*
 * Shows the form by which a company that is not enrolled asks to be contacted. The texts, ids and
 * rules of the fields come from the enquiry module; this code draws them, stops at the first
 * invalid field, sends the rest through save and reports the outcome in a dialog. The id that the
 * service returns is kept in state and goes out with the next sending.
 */
import { TextInput } from "@mantine/core";
import { useState } from "react";
import type { Envelope } from "../../../contract/endpoint";
import { reasonOf } from "../../common/request";
import { asOperation } from "../../common/request/answer-texts";
import { save } from "../../common/request/save";
import { showDialog } from "../../common/screen/dialogs";
import { element } from "../../common/screen/element";
import { text } from "../../common/texts/labels";
import { usePageForm } from "../../parts/form/page-form";
import {
  asTyped,
  fieldMessage,
  openEntryPage,
  openLaterStep,
  Step,
  StepButtons,
} from "../credentials/shared";
import { blankEnquiry, enquiryFieldNames, enquiryFields, enquiryRequest, firstInvalid } from "./enquiry";

/**
 * Shared by both outcomes. showSuccess also looks the text element up by this textId, so the two
 * uses must keep the same id.
 */
const dialog = { id: "account-modal", textId: "lblMsgSend" };

/**
 * With a refusal, the dialog shows the general failure text and gives the service's reason as the
 * hint. Without one, the message passed in is shown as it is and there is no hint.
 */
function showNotSaved(message: string, refusal?: Envelope) {
  const failed = text("createaccount_enquiryfailmessage", "Record is not save successfully.");
  void showDialog({
    ...dialog,
    mark: "alert",
    message: refusal ? failed : message,
    hint: refusal && reasonOf(refusal),
  });
}

function showSuccess() {
  const message = text(
    "createaccount_enquirysuccessmessage",
    "We received your request and will be contacting your company!",
  );
  // The dialog is opened first, because the heading is placed before its text element. If that
  // element is not in the document, the heading is left out.
  void showDialog({ ...dialog, mark: "done", message });
  const thanks = element("h2", {
    id: "lblThankYou",
    textContent: text("chngpass_thankyoutext", "Thank you!"),
  });
  document.getElementById(dialog.textId)?.before(thanks);
}

const Instructions = () => (
  <>
    <p id="lblInstruction1">
      {text(
        "createaccount_instruction1",
        "Your company must be enrolled in the Quorvane® program before you can create an account.",
      )}
    </p>
    <p id="lblInstruction2">
      {text(
        "createaccount_instruction2",
        "If your company is already enrolled please contact your company for your login information.",
      )}
    </p>
    <p id="lblInstruction3">
      {text(
        "createaccount_instruction3",
        "If your company is not enrolled please fill out the form below and our team will contact your company!",
      )}
    </p>
  </>
);

function EnquiryForm() {
  const form = usePageForm(blankEnquiry);
  const [enquiryId, setEnquiryId] = useState(0);

  async function registerUserInfo() {
    const field = firstInvalid(form.values);
    // The error is just the field's own name, a mark that it failed. The text is looked up while
    // drawing, so it follows the language. Setting an empty object clears the messages of an
    // earlier attempt.
    form.setErrors(field ? { [field]: field } : {});
    // Only the first invalid field is marked and focused, in the order of enquiryFields: with name
    // and email both wrong, the visitor sees the name's message first.
    if (field) return document.getElementById(enquiryFields[field].id)?.focus();
    const name = "saveUpdateUserAccountDetails";
    const options = { anonymous: true, ...asOperation(name), notify: showNotSaved };
    const answer = await save("restAccountWsUrl", name, enquiryRequest(form.values, enquiryId), options);
    // Without an answer the typed values stay in the form for another attempt.
    if (!answer) return;
    showSuccess();
    // A missing or unreadable id falls back to 0, the value of a first sending: "42" gives 42,
    // while undefined gives NaN and so 0. The id is kept when the form is emptied.
    setEnquiryId(Number(answer.voxtrelEnquiryId) || 0);
    form.empty();
  }

  return (
    <Step
      title={text("createaccount_headertitle", "Create Account")}
      titleId="lblCreateAccount"
      back={{ id: "lblBackToLogin", label: text("default_backtologin", "Back to Login") }}
      onBack={openEntryPage}
      onSubmit={registerUserInfo}
    >
      <Instructions />
      {enquiryFieldNames.map((field) => {
        // label and message are pairs of a text key and its English fallback, which is why they
        // are passed on as two arguments.
        const { id, messageClass, autoComplete, label, message } = enquiryFields[field];
        return (
          <TextInput
            key={field}
            id={id}
            label={text(label[0], label[1])}
            aria-required
            size="md"
            maxLength={200}
            autoComplete={autoComplete}
            {...form.getInputProps(field)}
            error={fieldMessage(messageClass, field in form.errors && text(message[0], message[1]))}
            {...(field === "email" && { ...asTyped, inputMode: "email" })}
          />
        );
      })}
      <input type="hidden" id="voxtrelEnquiryId" value={enquiryId} />
      <StepButtons main={text("createaccount_send", "Send")} id="lblSend" />
    </Step>
  );
}

openLaterStep(EnquiryForm);
