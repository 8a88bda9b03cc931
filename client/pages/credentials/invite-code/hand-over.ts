import { session } from "../../../common/stores";
import { keep, kept } from "../../../common/typed/kept";

/** What the page `invRegister` finds and leaves as records in the tab's store, where `register` has single keys. */
export interface InviteCodeData {
  inviteCodeVal: string;
  userTypeCode: string;
  isPassResetQue: string;
}
export interface RegisterUserData {
  txtInviteCodeVal: string;
  txtUserNameVal: string;
  firstName: string;
  middleName: string;
  lastName: string;
  gender: "M" | "F";
  email: string;
  gradeId: string;
}

const handedOn = [
  ...["inviteCodeVal", "isPassResetQue", "userTypeCode", "userTypeName", "gradeId"],
  ...["UserName", "firstName", "lastName", "gender", "email"],
  ...["inviteCodeData", "registerUserData"],
];

/** Each page of a registration keeps it with itself too: the page in front of them empties the tab's store. */
const keepRegistration = () =>
  keep(
    "registration",
    handedOn.map((key) => [key, session.get(key)]).filter(([, value]) => value),
  );

export function resumeRegistration() {
  const known = kept<[string, string][]>("registration");
  if (!known) return keepRegistration();
  session.remove(...handedOn);
  for (const [key, value] of known) session.set(key, value);
}

export function handOn(typed: Record<string, string>) {
  resumeRegistration();
  for (const [key, value] of Object.entries(typed)) session.set(key, value);
  keepRegistration();
}
