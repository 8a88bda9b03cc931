import { Type } from "@sinclair/typebox";
import { endpoint, Id, list, maybe } from "./endpoint";

const choice = Type.Object({ key: Type.String(), value: Type.String() });
const pickList = endpoint(
  "signedIn",
  { clientId: Id, userId: maybe(Id), projectId: maybe(Id), loginTypeId: maybe(Id), languageId: maybe(Id) },
  { poiLists: list(choice) },
);

export const people = {
  restConfigurationWsUrl: {
    /** The user types. A person's login type is the same thing. */
    getGrade: pickList,
    getLoginType: pickList,
    /** The active departments; 200 where there are none. */
    getClass: pickList,
    /** The active team leads and managers, by account id. */
    getReportTo: pickList,
    getLoginStatus: pickList,
  },
};
