import { session } from "../../../common/stores";
import { readPageState, writePageState } from "../../../common/typed/page-state";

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

/** Each page of a registration also stores it in its history entry: the page in front of them empties the tab's store. */
const storeRegistration = () =>
  writePageState(
    "registration",
    handedOn.map((key) => [key, session.get(key)]).filter(([, value]) => value),
  );

export function resumeRegistration() {
  const known = readPageState<[string, string][]>("registration");
  if (!known) return storeRegistration();
  session.remove(...handedOn);
  for (const [key, value] of known) session.set(key, value);
}

export function handOn(typed: Record<string, string>) {
  resumeRegistration();
  for (const [key, value] of Object.entries(typed)) session.set(key, value);
  storeRegistration();
}
