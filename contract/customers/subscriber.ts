import { Type } from "@sinclair/typebox";
import { endpoint, Id, list, nullable, Text } from "../endpoint";
import { context, someTexts, texts } from "../fields";

const ofCustomer = { poiId: Id };
// A page that is opened from another one serves whoever holds either.
const readsProfiles = { pages: ["customerProfileSearch", "customer-profile-details"] } as const;

export const subscriber = {
  /** `startPage` and `endPage` are row numbers from 1. The flag names the field: see `searchedFields`. */
  loadReachoutCustomers: endpoint(
    { pages: ["customerProfileSearch"] },
    {
      ...context,
      name: Text(),
      userName: Text(),
      customerGroup: Id,
      nameSearchFlag: Text(1),
      startPage: Id,
      endPage: Id,
    },
    {
      pois: list(
        Type.Object({
          poiId: Id,
          ...texts("firstName", "lastName", "accountNumber").properties,
          customerGroup: nullable(Type.String()),
        }),
      ),
    },
  ),
  getCustomerProfileDetails: endpoint(
    readsProfiles,
    { poiId: Id, projectId: Id },
    {
      personalDetails: texts(
        "fullName",
        "ssn",
        "dob",
        "gender",
        "currentAlerts",
        "currentBill",
        "address1",
        "city",
        "state",
        "zip",
        "language",
        "customerGroup",
        "email",
        "homePhone",
      ),
      socialMediaChain: list(
        Type.Object({ socialMediaType: Type.String(), membershipURL: nullable(Type.String()) }),
      ),
    },
  ),
  getCustomerProfileLinkDetails: endpoint(
    readsProfiles,
    { poiId: Id, tableName: Text(200) },
    { customerProfileDetails: list(texts("name", "value")) },
  ),
  getIconByClientId: endpoint(readsProfiles, context, {
    iconList: list(texts("iconCode", "iconClassName", "isVisible")),
  }),
  getAccountInfo: endpoint(
    readsProfiles,
    ofCustomer,
    someTexts(
      "acct_Id",
      "acct_Nbr",
      "account_Type",
      "autoPay_Enrolled",
      "curr_Acct_Sts_Cd",
      "curr_Acct_Ats_Rsn_Cd",
      "acct_Orgnl_Srv_Dt",
      "submkt_Cd",
      "submkt_Nm",
      "mkt_Cd",
      "mkt_Nm",
      "clutr_cd",
      "clutr_Nm",
    ).properties,
  ),
  /** 201 for a customer without a device; likewise without scores below. */
  getDeviceAndPlan: endpoint(
    readsProfiles,
    ofCustomer,
    someTexts(
      "equipMnfctrNm",
      "equipModelNm",
      "dvcEffDt",
      "smartPhoneInd",
      "tabletInd",
      "dvcCount",
      "subsrptnContrctEffDt",
      "subsrptnContrctSchdTermDt",
      "lstUpgrdDt",
      "contrctMonthQty",
      "rdctnPerMnthAmt",
      "subsrptnPrcPlnEffDt",
      "prcPlnDesc",
      "subsrptnDataEffDt",
      "dataMrcAmt",
      "dataPlnDesc",
      "dataPlnMedmDesc",
      "subsrptnMsgEffDt",
      "msgMrcAmt",
      "msgPlnDesc",
      "msgPlnMedmDesc",
      "grpNbr",
      "grpNbrEffDt",
      "dataGrpInd",
      "baseMoblInd",
      "portInDate",
      "prevCarrier",
    ).properties,
  ),
  getScoreHistory: endpoint(
    readsProfiles,
    ofCustomer,
    someTexts("livetimeValueScore", "churnRank", "revenueRankCode", "segmentScore").properties,
  ),
  getPaymentHistory: endpoint(readsProfiles, ofCustomer, {
    history: list(texts("paidDate", "paidAmount", "paymentMethodDescription", "paymentSourceDescription")),
  }),
  getNoteHistory: endpoint(readsProfiles, ofCustomer, {
    history: list(
      texts("startTime", "endTime", "callResolutionType", "workGroup", "resolutionCode", "callNotes"),
    ),
  }),
  getAlertHistory: endpoint(readsProfiles, ofCustomer, {
    history: list(texts("alertDate", "resolutionName", "notes")),
  }),
};
