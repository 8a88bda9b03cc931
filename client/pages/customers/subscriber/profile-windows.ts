import type { Answer } from "../../../../contract/subjects";

type Field<Name extends "getAccountInfo" | "getDeviceAndPlan" | "getScoreHistory"> = keyof Answer<
  "restBqCustomerProfileWsUrl",
  Name
>;
/** A row's value is a field of the answer, or a list box with this element id. */
export type RecordRow<Key = string> = [label: string, value: Key | { listBox: string }];

export interface RecordWindow {
  title: string;
  endpoint: "getAccountInfo" | "getDeviceAndPlan" | "getScoreHistory";
  headings: [string, string];
  rows: RecordRow[];
}
export interface HistoryWindow {
  title: string;
  endpoint: "getPaymentHistory" | "getNoteHistory" | "getAlertHistory";
  /** Headings by field. */
  columns: Record<string, string>;
}
export interface VerificationWindow {
  title: string;
  tableName: string;
}
export type ProfileWindow = (RecordWindow | HistoryWindow | VerificationWindow) & { size?: "sm" | "lg" };

const verification = (title: string, table: string) =>
  ({ title, tableName: `Verifications.Tbtrn${table}`, size: "sm" }) as const;

export const verificationLinks = [
  verification("Address", "Address"),
  verification("ADL", "ADL"),
  verification("Aircraft", "Aircraft"),
  verification("Boat", "Boats"),
  verification("Cell Phone Flag", "CellPhoneFlag"),
  verification("Deceased", "Deceased"),
  verification("Email Address", "EmailAddress"),
  verification("Judgement Liens", "JudgmentsLiens"),
  verification("Litigious Debtor", "LitigiousDebtor"),
  verification("PAW", "PAW"),
  verification("Phone", "Phone"),
  verification("Professional Licenses", "ProfessionalLicense"),
  verification("Property", "Property"),
  verification("Relatives and Associates", "RelativesAssociatesNeighbors"),
  verification("Reverse Phone", "ReversePhone"),
];

const accountRows: RecordRow<Field<"getAccountInfo">>[] = [
  ["Account Surrogate ID", "acct_Id"],
  ["Subscriber Surrogate ID", { listBox: "multipleSubscriberSurrogateId" }],
  ["Billing Account Number", "acct_Nbr"],
  ["Account Type", "account_Type"],
  ["AutoPay Enrolled Indicator", "autoPay_Enrolled"],
  ["Current Account Status Code", "curr_Acct_Sts_Cd"],
  ["Current Account Status Reason Code", "curr_Acct_Ats_Rsn_Cd"],
  ["Account Original Service Date", "acct_Orgnl_Srv_Dt"],
  ["Subscriber Original Service date", { listBox: "multipleOriginalServiceDate" }],
  ["Current Subscriber Status", { listBox: "multipleCurrentSubscriberStatus" }],
  ["Subscriber Individual Life Indicator", { listBox: "multipleSubscriberIndividualLifeIndicator" }],
  ["Account Submarket Code", "submkt_Cd"],
  ["Submarket Name", "submkt_Nm"],
  ["Market Code", "mkt_Cd"],
  ["Market Name", "mkt_Nm"],
  ["Market Cluster Code", "clutr_cd"],
  ["Market Cluster Name", "clutr_Nm"],
  ["Security Deposit Received Date", { listBox: "multipleSecurityDepositReceivedDate" }],
  ["Security Deposit Amount", { listBox: "multipleSecurityDepositAmount" }],
  ["Security Deposit Net Amount", { listBox: "multipleSecurityDepositNetAmount" }],
  ["Security Deposit Request Date", { listBox: "multipleSecurityDepositRequestDate" }],
  ["Security Deposit Returned Amount", { listBox: "multipleSecurityDepositReturnedAmount" }],
];

const deviceRows: RecordRow<Field<"getDeviceAndPlan">>[] = [
  ["Wireless Device Manufacturer Name", "equipMnfctrNm"],
  ["Wireless Device Model Name", "equipModelNm"],
  ["Wireless Device Effective Date", "dvcEffDt"],
  ["Smart Phone Indicator", "smartPhoneInd"],
  ["Tablet Indicator", "tabletInd"],
  ["Lifetime Subscriber Device Count", "dvcCount"],
  ["Contract Effective Date", "subsrptnContrctEffDt"],
  ["Contract Scheduled Expiration Date", "subsrptnContrctSchdTermDt"],
  ["Last Updgrade Date", "lstUpgrdDt"],
  ["Contract Length Month Count", "contrctMonthQty"],
  ["ETF Reduction Per Month Amount", "rdctnPerMnthAmt"],
  ["Price Plan Effective Date", "subsrptnPrcPlnEffDt"],
  ["Price Plan Description", "prcPlnDesc"],
  ["Data Plan Effective Date", "subsrptnDataEffDt"],
  ["Data Plan Monthly Charge Amount", "dataMrcAmt"],
  ["Data Plan Description", "dataPlnDesc"],
  ["Data Plan Medium Description", "dataPlnMedmDesc"],
  ["Messaging Plan Effective Date", "subsrptnMsgEffDt"],
  ["Messaging Plan Monthly Charge Amount", "msgMrcAmt"],
  ["Messaging Plan Description", "msgPlnDesc"],
  ["Messaging Plan Medium Description", "msgPlnMedmDesc"],
  ["Shared Plan Group Number", "grpNbr"],
  ["Shared Plan Group Effective Date", "grpNbrEffDt"],
  ["Shared Data Plan Group Indicator", "dataGrpInd"],
  ["Primary Shared Plan Mobile Number", "baseMoblInd"],
  ["Port-in Date", "portInDate"],
  ["Previous Carrier Name", "prevCarrier"],
];

const scoreRows: RecordRow<Field<"getScoreHistory">>[] = [
  ["Livetime Value Score", "livetimeValueScore"],
  ["Churn Rank", "churnRank"],
  ["Revenue Rank Code", "revenueRankCode"],
  ["Segment Score", "segmentScore"],
];

export const windowByIconCode = new Map<string, ProfileWindow>([
  [
    "Account Info",
    {
      title: "Account Information",
      endpoint: "getAccountInfo",
      headings: ["Column", "Value"],
      rows: accountRows,
    },
  ],
  [
    "Device & Plan",
    {
      title: "Device & Plan",
      endpoint: "getDeviceAndPlan",
      headings: ["Devices And Plan", "Value"],
      rows: deviceRows,
    },
  ],
  [
    "Score History",
    { title: "Score History", endpoint: "getScoreHistory", headings: ["Column", "Message"], rows: scoreRows },
  ],
  [
    "Payment History",
    {
      title: "Payment History",
      endpoint: "getPaymentHistory",
      columns: {
        paidDate: "Date",
        paidAmount: "Amt Paid",
        paymentMethodDescription: "Payment Method",
        paymentSourceDescription: "Payment Source",
      },
    },
  ],
  [
    "Note History",
    {
      title: "Note History",
      endpoint: "getNoteHistory",
      size: "lg",
      columns: {
        startTime: "Start Time",
        endTime: "End Time",
        callResolutionType: "Resolution Type",
        workGroup: "Work Group",
        resolutionCode: "Resolution Code",
        callNotes: "Call Notes",
      },
    },
  ],
  [
    "Alert History",
    {
      title: "Alert History",
      endpoint: "getAlertHistory",
      columns: { alertDate: "Alert Date", resolutionName: "Contact Method", notes: "Message" },
    },
  ],
  ["Social Network", verification("Relatives Associates and Neighbours", "RelativesAssociatesNeighbors")],
  ["Third Party Data", verification("Third Party Data", "ThirdPartyData")],
]);
