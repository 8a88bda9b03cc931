/*
 * Holds the values of a registration form and judges them in two ways. The synchronous check runs
 * over what was typed and reports one fault at a time; the two asynchronous ones ask the service
 * whether the user name and the email address are free. The name can be asked about while typing,
 * the address only after the mailbox is proved. Both put a refusal at its field and resolve to
 * whether the registration may go on.
 */
import { useState } from "react";
import { isAddress, isPersonName, plainAddress } from "../../../../contract/contact-rules";
import { reasonOf } from "../../../common/request";
import { text } from "../../../common/texts/labels";
import { IsValidEmail } from "../../../common/typed/validators";
import { none } from "../../../parts/form/options";
import { usePageForm } from "../../../parts/form/page-form";
import { offerOwnAccount } from "../steps/existing-account";
import { send } from "../steps/requests";
import { fieldMessage } from "../steps/step";

/**
 * These are also the values `isMissing` compares with: a `gradeId` still at `none` counts as not
 * chosen.
 */
const blank = {
  userName: "",
  firstName: "",
  middleName: "",
  lastName: "",
  gender: "M" as "M" | "F",
  gradeId: none,
  email: "",
};
export type Invitee = typeof blank;

/**
 * Ids for the message elements; a field without an entry, such as `gender`, uses its own name.
 */
const messageIds: Record<string, string> = {
  userName: "errortxtUserName",
  firstName: "errortxtFirstName",
  lastName: "errortxtLastName",
  gradeId: "errorGradeDiv",
  email: "error",
};

/**
 * The keys define `Required`, so a field can be demanded only if it has a text here.
 */
const missingTexts = {
  userName: ["chngpass_enterusername", "Please enter username."],
  firstName: ["default_validfirstname", "Please enter first name."],
  lastName: ["default_validlastname", "Please enter last name."],
  gradeId: ["userGradeSelection", "Please select user Type."],
  email: ["default_validemailid", "Please enter email id."],
} as const;
export type Required = keyof typeof missingTexts;

/**
 * First and last name must pass the check for person names; the other fields are missing only
 * while they equal their blank value.
 */
const isMissing = (field: Required, typed: string) =>
  field === "firstName" || field === "lastName" ? !isPersonName(typed) : typed === blank[field];

/** An address as user name can only be the own one. */
const isOthersAddress = ({ userName, email }: Invitee) =>
  isAddress(userName) && plainAddress(userName).toLowerCase() !== plainAddress(email).toLowerCase();

/** The first fault. */
function validateCreateUserAccount(required: Required[], typed: Invitee) {
  // The order of `required` decides which fault is shown: with user name and email both empty, the
  // forms that list `userName` first report that one.
  const missing = required.find((field) => isMissing(field, typed[field]));
  if (missing) return { [missing]: text(missingTexts[missing][0], missingTexts[missing][1]) };
  if (!IsValidEmail(typed.email))
    return { email: text("emailValidate", "Please enter valid email address.") };
  if (!isOthersAddress(typed)) return {};
  const ownOnly = "A user name with “@” must be your own email address, as entered below.";
  return { userName: text("credentials_nameIsAddress", ownOnly) };
}

export function useInviteeForm(required: Required[]) {
  // The last name the service called free. It is compared with the current value on each render,
  // so the notice vanishes once another name is typed, without a reset.
  const [freeName, setFreeName] = useState<string>();
  const form = usePageForm(blank, {
    validate: (typed) => validateCreateUserAccount(required, typed),
    attributes: (field, message) => ({
      size: "md",
      error: fieldMessage(messageIds[field] ?? field, message),
    }),
  });
  return {
    ...form,
    isNameFree: freeName === form.values.userName,
    async validateUserName() {
      const { userName: loginName } = form.getValues();
      // Whose an address is, is told once the mailbox is proved.
      if (loginName === freeName || isAddress(loginName)) return true;
      const answer = await send("restAdminWsUrl", "validateLoginName", { loginName }, { inBackground: true });
      // Without an answer this is `Number(undefined)`, which is NaN, so the name counts as not
      // free.
      const isFree = Number(answer?.responseCode) === 0;
      // Another name may have been typed meanwhile.
      if (!answer || form.getValues().userName !== loginName) return isFree;
      if (isFree) setFreeName(loginName);
      else
        form.setFieldError(
          "userName",
          reasonOf(answer) || text("userNameUnavailable", "User name is not available."),
        );
      return isFree;
    },
    /** Ask once the mailbox is proved: before that, the answer is always yes. False after showing why. */
    async isEmailFree(inviteCode: string) {
      // Taken before the request, because the field may be emptied below while the address is
      // still needed for the offer.
      const email = plainAddress(form.values.email);
      const { firstName, middleName, lastName } = form.values;
      const answer = await send("restAdminWsUrl", "validateEmail", {
        email,
        inviteCode,
        firstName,
        middleName,
        lastName,
      });
      const code = Number(answer?.responseCode);
      // 0 means free. No answer gives false, and no message is set here for it.
      if (!answer || code === 0) return Boolean(answer);
      const refusal =
        code === -1
          ? text("editaccount_validationemailid", "Email Id already exists.")
          : reasonOf(answer) || text("createaccount_validemailid", "Please enter valid email id.");
      // After a 429 the typed address stays; every other refusal empties the field.
      if (code !== 429) form.setFieldValue("email", "");
      form.setFieldError("email", refusal);
      if (code === -1) void offerOwnAccount(email, answer);
      return false;
    },
  };
}
export type InviteeForm = ReturnType<typeof useInviteeForm>;
