import { Type } from "@sinclair/typebox";
import { endpoint, Id, list, maybe } from "./endpoint";

const choice = Type.Object({ key: Type.String(), value: Type.String() });
const pickRequest = {
  clientId: Id,
  userId: maybe(Id),
  projectId: maybe(Id),
  loginTypeId: maybe(Id),
  languageId: maybe(Id),
};
const pickAnswer = { poiLists: list(choice) };
/** For whoever is signed in, and for strangers where the client lets them register. */
const pickList = endpoint("public", pickRequest, pickAnswer, { rateLimit: "reads" });

export const people = {
  restConfigurationWsUrl: {
    /** The user types. A person's login type is the same thing. */
    getGrade: pickList,
    getLoginType: pickList,
    /** The active departments; 200 where there are none. */
    getClass: pickList,
    /** The active team leads and managers, by account id. */
    getReportTo: pickList,
    getLoginStatus: endpoint("signedIn", pickRequest, pickAnswer),
  },
};
