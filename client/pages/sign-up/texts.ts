/*
 * Pairs each text of the sign-up forms with a label key and an English wording, and looks the
 * right one up by name. Rules, fields and refusals pass such names around, and say turns them into
 * words when they are shown. Several names may share a key and differ only in English:
 * "firstNameMissing", "firstNameMandatory" and "enterFirstName" all take default_validfirstname,
 * so other languages show one label for the three. The satisfies clause checks the pairs but keeps
 * the exact names, from which TextName is derived; renaming an entry therefore makes stale uses
 * fail to compile.
 */
import { type LabelKey, textUnlessEnglish } from "../../common/texts/labels";

/** The sign-up forms have English wordings of their own; other languages take the label. */
const texts = {
  signUp: ["registerAccount", "Sign Up"],
  signUpHeading: ["registerAccount", "SIGN UP"],
  signIn: ["login_loginbutton", "Sign In"],
  login: ["login_loginbutton", "Login"],
  createAccount: ["createaccount_headertitle", "CREATE ACCOUNT"],
  accountStep: ["createaccount_headertitle", "Create Account"],
  ownAccount: ["credentials_haveAccount", "I have an account?"],
  thanks: ["registered_thanks", "Thank You For Registration"],

  firstName: ["default_firstname", "First Name"],
  middleName: ["default_middlename", "Middle Name"],
  lastName: ["default_lastname", "Last Name"],
  company: ["default_ClientRealName", "Company Name"],
  location: ["credentials_country", "Location"],
  mobile: ["signUp_mobile", "Mobile Number"],
  contactNumber: ["credentials_contactNumber", "Contact Number"],
  email: ["default_email", "Email"],
  password: ["login_password", "Password"],
  confirmation: ["signUp_confirmPassword", "Confirm Password"],

  firstNameMissing: ["default_validfirstname", "Please enter User First Name"],
  lastNameMissing: ["default_validlastname", "Please enter User Last Name"],
  companyMissing: ["createaccount_validschoolname", "Please enter Company Name"],
  emailMissing: ["forgotuname_validationpleseenteremail", "Please enter Email Id"],
  emailInvalid: ["emailValidate", "Please enter valid email id"],
  firstNameInvalid: ["validateTextFirstName", "Please enter valid first name"],
  middleNameInvalid: ["validateTextMiddleName", "Please enter valid middle name"],
  lastNameInvalid: ["validateTextLastName", "Please enter valid last name"],
  passwordMissing: ["login_enterpassword", "Please enter password"],
  passwordRule: [
    "signUp_passwordRule",
    "Minimum 8 and maximum 128 characters, no spaces, at least one letter, one number and one special character",
  ],
  passwordGuessable: [
    "credentials_guessable",
    "This password is easy to guess. Please choose a longer one, such as three words and a number joined by hyphens.",
  ],
  passwordsDiffer: ["signUp_passwordsDiffer", "Password and confirm password should be same"],
  companyTaken: ["clien_project_existpname", "Company Name Already Exists!"],
  emailTaken: ["editaccount_validationemailid", "Email Id Already Exists!"],
  emailRegistered: ["editaccount_validationemailid", "Email Id already exists"],

  firstNameMandatory: ["default_validfirstname", "First name is mandatory."],
  lastNameMandatory: ["default_validlastname", "Last name is mandatory."],
  mobileMandatory: ["signUp_mobileInvalid", "Mobile number is mandatory."],
  mobileInvalid: ["signUp_mobileInvalid", "Please enter valid mobile number."],
  emailMandatory: ["forgotuname_validationpleseenteremail", "Email is mandatory."],

  enterFirstName: ["default_validfirstname", "enter user First Name"],
  enterLastName: ["default_validlastname", "enter user last name"],
  enterNumber: ["editaccount_entercontactnumber", "enter user contact Number"],
  enterEmail: ["forgotuname_validationpleseenteremail", "enter user Email Id"],
  enterValidEmail: ["emailValidate", "Please Enter Valid Email Id"],
} satisfies Record<string, [LabelKey, string]>;

/** Forms hold these names instead of texts, so that their messages follow a change of language. */
export type TextName = keyof typeof texts;

/**
 * Looks the text up anew on each call, so call it while rendering or handling an event. A result
 * kept in a module constant would stay in the language of the moment it was loaded. For example,
 * "companyTaken" gives "Company Name Already Exists!" in English and the label
 * clien_project_existpname in another language.
 */
export function say(name: TextName): string {
  // The annotation gives whichever entry is picked one common type, a known label key and its
  // English text.
  const [key, english]: [LabelKey, string] = texts[name];
  return textUnlessEnglish(key, english);
}
