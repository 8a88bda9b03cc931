/*
 * Describes the fields of the enquiry in one table, from which the names, the type, the check and
 * the request are derived or typed. The form draws its inputs from the same table, checks the
 * typed values with firstInvalid, and only then builds the request.
 */
import { plainAddress } from "../../../contract/contact-rules";
import type { LabelKey } from "../../common/texts/labels";
import { IsValidEmail } from "../../common/typed/validators";

/**
 * A text key and the English wording to fall back on.
 */
type Label = [LabelKey, string];

interface EnquiryField {
  id: string;
  messageClass: string;
  autoComplete: string;
  label: Label;
  message: Label;
}

/**
 * The order counts: inputs are drawn in it and firstInvalid searches in it. With satisfies the
 * entries are checked while the exact field names are kept, so Enquiry can be derived from them.
 */
export const enquiryFields = {
  name: {
    id: "txtUserName",
    messageClass: "userName-error",
    autoComplete: "name",
    label: ["createaccount_enterfirstlastname", "Your name (First & Last)"],
    message: ["createaccount_validusername", "Please enter your name."],
  },
  position: {
    id: "txtPosition",
    messageClass: "position-error",
    autoComplete: "organization-title",
    label: ["createaccount_enterposition", "Your position (Speaker,Team Lead etc)"],
    message: ["createaccount_validposition", "Please enter your position."],
  },
  email: {
    id: "txtEmailId",
    messageClass: "emailID-error",
    autoComplete: "email",
    label: ["createaccount_enteremail", "Your email"],
    message: ["createaccount_validemailid", "Please enter valid email id."],
  },
  company: {
    id: "txtSchoolName",
    messageClass: "schoolName-error",
    autoComplete: "organization",
    label: ["createaccount_enterschoolname", "Company name"],
    message: ["createaccount_validschoolname", "Please enter your company name."],
  },
  location: {
    id: "txtSchoolLocation",
    messageClass: "schoolLocation-error",
    autoComplete: "off",
    label: ["createaccount_enterschoollocation", "Company location (city & country)"],
    message: ["createaccount_validschollocation", "Please enter your company location."],
  },
} satisfies Record<string, EnquiryField>;

/**
 * A field added to the table becomes a required key here, so blankEnquiry does not compile until
 * it has it too.
 */
export type Enquiry = Record<keyof typeof enquiryFields, string>;
export const enquiryFieldNames = Object.keys(enquiryFields) as (keyof Enquiry)[];
export const blankEnquiry: Enquiry = { name: "", position: "", email: "", company: "", location: "" };

/**
 * Gives the name of the first field that fails, or undefined when all are filled. Blanks alone do
 * not count as filled: " " is trimmed to "". The email has to pass its own rule instead.
 */
export const firstInvalid = (typed: Enquiry) =>
  enquiryFieldNames.find((field) => (field === "email" ? !IsValidEmail(typed.email) : !typed[field].trim()));

/**
 * Expects values that firstInvalid has passed. The form has no phone field, so that one goes out
 * empty. Punctuation is removed from the location with nothing put in its place: "Lyon, France
 * (HQ)" is sent as "Lyon France HQ".
 */
export const enquiryRequest = (typed: Enquiry, voxtrelEnquiryId: number) => ({
  userId: -1,
  clientId: -1,
  voxtrelEnquiry: {
    voxtrelEnquiryId,
    userEmailId: plainAddress(typed.email),
    active: "Y",
    userName: typed.name.trim(),
    userPhoneNumber: "",
    schoolName: typed.company.trim(),
    schoolAddres: typed.location.trim().replace(/[`|'"~!@#$%^&*()_+\-=?;:,.<>{}[\]\\/]/g, ""),
    userPosition: typed.position,
  },
});
