/*
 * Describes the requests and answers for customer segments, customer profiles and claims, and
 * joins them with the contracts from the customers folder. The result is keyed first by service
 * and then by endpoint. The segment, applicant and claim endpoints are written out here, while the
 * others are spread in or taken over whole.
 */
import { Type } from "@sinclair/typebox";
import { clusters, energy } from "./customers/energy";
import { subscriber } from "./customers/subscriber";
import { listening, tracker } from "./customers/tracker";
import { endpoint, Flag, formEndpoint, Id, list, Text } from "./endpoint";
import { ActiveFilter, context, someTexts, texts } from "./fields";

/**
 * Both endpoints that change a segment name this page alone; reading the list is also open to the
 * event notification page.
 */
const editsSegments = { pages: ["customer-segment"] } as const;
/**
 * Serves as a row of the list and as the body of a save, so a change here alters both an answer
 * and an accepted request.
 */
const segment = Type.Object({ customerGroupId: Id, customerGroupName: Text(2000), active: Flag });
const segments = {
  getCustomerGroupList: endpoint(
    { pages: ["customer-segment", "eventnotification"] },
    { ...context, active: ActiveFilter },
    { customerGroup: list(segment) },
  ),
  saveCustomerGroup: formEndpoint(editsSegments, { userId: Id, clientId: Id, customerGroup: segment }, {}),
  /** `active` is the present flag: the segment gets the other one. */
  statusUpdateCustomerGroup: endpoint(
    editsSegments,
    { userId: Id, clientId: Id, customerGroupId: Id, active: Flag },
    {},
  ),
};

/**
 * Here `score` is one of the texts, while the rows of `claimDataList` carry theirs as a number.
 */
export const claimPartyRecord = someTexts(
  "fullName",
  "imageName",
  "suffix",
  "dob",
  "gender",
  "address1",
  "address2",
  "city",
  "state",
  "zip",
  "language",
  "relationship",
  "maritalStatus",
  "providerNPI",
  "facilityName",
  "facilityNPI",
  "insuredEmployer",
  "insuredPlanName",
  "insuredPolicyGroupNumber",
  "insuredIdNumber",
  "otherInsurancePlanName",
  "otherInsuredPolicyNumber",
  "otherInsuredGroupNumber",
  "otherInsuredEmployer",
  "otherInsuredEmployeeNumber",
  "subModel",
  "score",
);

/**
 * Where two groups are spread under one service, a name that both hold would keep only the later
 * entry, without an error.
 */
export const customers = {
  restBqCustomerProfileWsUrl: { ...subscriber, ...energy },
  restConfigurationWsUrl: { ...segments, ...tracker },
  restListenWsUrl: listening,
  restChartWsUrl: clusters,
  restTavrelApplicantWsUrl: {
    getApplicantDataById: endpoint(
      { pages: ["customerProfileTavrel"] },
      { ...context, applicantId: Id },
      {
        applicant: Type.Object({
          personalDetails: texts(
            "firstName",
            "lastName",
            "dob",
            "email",
            "maskedSSN",
            "streetNo",
            "streetName",
            "city",
            "state",
            "zip",
            "county",
          ),
        }),
      },
    ),
  },
  restDrumoMatrelWsUrl: {
    /** `claimDataId` -1 is the project's claim with the highest score; 201 when it has no claim. */
    getMatrelProfileData: endpoint(
      { pages: ["customerProfileDrumo"] },
      { ...context, claimDataId: Id, profilePage: Text(50) },
      {
        matrelProfileData: claimPartyRecord,
        claimDataList: list(
          Type.Object({
            ...texts("claimId", "role", "serviceDate", "keyFeatures").properties,
            score: Type.Number(),
          }),
        ),
      },
    ),
  },
};
