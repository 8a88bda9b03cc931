import { type ChangeEvent, useRef, useState } from "react";
import { isPersonName } from "../../../../contract/contact-rules";
import { whileBusy } from "../../../common/busy";
import { useKept } from "../../../common/kept";
import { text } from "../../../common/labels";
import { reasonOf } from "../../../common/request";
import { IsValidEmail } from "../../../common/validators";
import { offerOwnAccount } from "../steps/existing-account";
import { send } from "../steps/requests";
import { fieldMessage } from "../steps/step";

const noTexts = { userName: "", firstName: "", middleName: "", lastName: "", email: "" };
type Field = keyof typeof noTexts | "gradeId";

const messageIds: Record<Field, string> = {
  userName: "errortxtUserName",
  firstName: "errortxtFirstName",
  middleName: "errortxtMiddleName",
  lastName: "errortxtLastName",
  gradeId: "errorGradeDiv",
  email: "error",
};

const missingTexts = {
  userName: ["chngpass_enterusername", "Please enter username."],
  firstName: ["default_validfirstname", "Please enter first name."],
  lastName: ["default_validlastname", "Please enter last name."],
  gradeId: ["userGradeSelection", "Please select user Type."],
  email: ["default_validemailid", "Please enter email id."],
} as const;

const isMissing = (field: keyof typeof missingTexts, typed: string) =>
  field === "firstName" || field === "lastName"
    ? !isPersonName(typed)
    : typed === (field === "gradeId" ? "-1" : "");

/** Asks whether a login name is free. An answer counts only for the name that was asked last. */
function useNameCheck(setMessage: (message: string) => void, operation?: string) {
  const [freeName, setFreeName] = useState<string>();
  const last = useRef<{ loginName: string; isFree: Promise<boolean> }>(undefined);
  async function request(loginName: string) {
    const answer = await send(
      "restAdminWsUrl",
      "validateLoginName",
      { loginName },
      { inBackground: true, operation },
    );
    const isFree = Number(answer?.responseCode) === 0;
    if (last.current?.loginName !== loginName) return isFree;
    setFreeName(isFree ? loginName : undefined);
    if (answer)
      setMessage(
        isFree ? "" : reasonOf(answer) || text("userNameUnavailable", "User name is not available."),
      );
    if (!isFree) last.current = undefined;
    return isFree;
  }
  function validateUserName(loginName: string) {
    if (last.current?.loginName !== loginName) last.current = { loginName, isFree: request(loginName) };
    return last.current.isFree;
  }
  function forget() {
    last.current = undefined;
    setFreeName(undefined);
  }
  return { freeName, validateUserName, forget };
}

/** The fields and checks that both registration forms share. `operation` names a failed exchange. */
export function useInviteeForm(operation?: string) {
  const [values, setValues] = useKept("typed", {
    ...noTexts,
    gender: "M" as "M" | "F",
    gradeId: "-1",
  });
  const [messages, setMessages] = useState<Partial<Record<Field, string>>>({});
  const change = (changed: Partial<typeof values>) => setValues((before) => ({ ...before, ...changed }));
  const setMessage = (field: Field, message: string) =>
    setMessages((before) => ({ ...before, [field]: message }));
  const name = useNameCheck((message) => setMessage("userName", message), operation);
  return {
    values,
    change,
    setMessage,
    isNameFree: name.freeName === values.userName,
    onLeaveName: () => values.userName && name.validateUserName(values.userName),
    /** Waits for a check that is still under way. */
    awaitFreeName: () => whileBusy(() => name.validateUserName(values.userName)),
    resetForm() {
      change(noTexts);
      name.forget();
    },
    /** Shows the message of the first of these fields that is empty. */
    hasAll(...required: (keyof typeof missingTexts)[]) {
      const missing = required.find((field) => isMissing(field, values[field]));
      if (missing) setMessage(missing, text(missingTexts[missing][0], missingTexts[missing][1]));
      return !missing;
    },
    isEmailValid() {
      const isValid = IsValidEmail(values.email.trim());
      if (!isValid) setMessage("email", text("emailValidate", "Please enter valid email address."));
      return isValid;
    },
    /** Ask once the mailbox is proved: before that, the answer is always yes. False after showing why. */
    async isEmailFree(inviteCode: string) {
      const email = values.email.trim();
      const answer = await send("restAdminWsUrl", "validateEmail", { email, inviteCode }, { operation });
      if (!answer) return false;
      const code = Number(answer.responseCode);
      if (code === 0) return true;
      // The address may be fine, so it stays in its field.
      if (code === 429) return void setMessage("email", reasonOf(answer));
      change({ email: "" });
      if (code === -1) {
        setMessage("email", text("editaccount_validationemailid", "Email Id already exists."));
        void offerOwnAccount(email);
      } else setMessage("email", text("createaccount_validemailid", "Please enter valid email id."));
      return false;
    },
    inputProps: (field: Field) => ({
      value: values[field],
      onChange: (event: ChangeEvent<HTMLInputElement | HTMLSelectElement>) =>
        change({ [field]: event.currentTarget.value }),
      // A refused name keeps its message until another one has been checked.
      onFocus: () => (field !== "userName" || !values.userName) && setMessage(field, ""),
      error: fieldMessage(messageIds[field], messages[field]),
      size: "md",
    }),
  };
}
export type InviteeForm = ReturnType<typeof useInviteeForm>;
