import { type TNumber, type TString, Type } from "@sinclair/typebox";
import { endpoint, Flag, Id, list, maybe, nullable, Text } from "./endpoint";

const texts = <const Name extends string>(...names: Name[]) =>
  Type.Object(Object.fromEntries(names.map((name) => [name, Type.String()])) as Record<Name, TString>);
const someTexts = <const Name extends string>(...names: Name[]) => Type.Partial(texts(...names));

type Digit = 1 | 2 | 3 | 4 | 5 | 6 | 7 | 8 | 9;
export type LoadKey = `load${Digit | 10 | `1${Digit}` | 20 | 21 | 22 | 23 | 24}`;
const hourly = Object.fromEntries(
  Array.from({ length: 24 }, (_, i) => [`load${i + 1}`, Type.Number()]),
) as Record<LoadKey, TNumber>;

const context = { clientId: Id, userId: Id, projectId: Id };
const choice = Type.Object({ id: Id, name: Type.String() });
const ofCustomer = { poiId: Id };

// A page that is opened from another one serves whoever holds either.
const readsProfiles = { pages: ["customerProfileSearch", "customer-profile-details"] };
const readsEnergy = { pages: ["customer-profile-details-Brelton"] };
const readsClusters = { pages: ["cluster_details"] };
const keepsSegments = { pages: ["customer-segment"] };
const tracks = { pages: ["poitracker"] };
const readsPosts = { pages: ["poitracker", "socialMediaData"] };

const subscriber = {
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

/** A filter that is missing, empty or "-1" restricts nothing. */
export const energyFilters = someTexts(
  "planOfType",
  "custSegment",
  "dwStatus",
  "seasonCluster",
  "rateFrom",
  "rateTo",
  "pimScoreFrom",
  "pimScoreTo",
  "firstName",
  "lastName",
  "firstLastName",
  "accNo",
  "email",
  "group",
  "projectGoupId",
  "churnLevel",
  "consumptionLevel",
  "phone",
  "loadFactor",
  "customerName",
  "industry",
  "deviceName",
  "ipdSellIn",
);

const energy = {
  loadSeason: endpoint(readsEnergy, { projectId: Id }, { seasonList: list(choice) }),
  loadCluster: endpoint(
    readsEnergy,
    { projectGroupId: Id, season: Id },
    { clusterPoiSearchs: list(Type.Object({ clusterId: Id, clusterName: Type.String() })) },
  ),
  /** Days that have loads, as mm/dd/yyyy; empty where there are fewer than four. */
  getDates: endpoint(
    readsEnergy,
    { projectId: Id },
    { dateResult: texts("date1", "date2", "date3", "date4") },
  ),
  loadCustomerPoi: endpoint(
    readsEnergy,
    {
      ...context,
      customerSearch: Type.Object({
        ...someTexts("name", "userName", "customerGroup", "nameSearchFlag").properties,
        startPage: Id,
        endPage: Id,
        ...energyFilters.properties,
      }),
    },
    {
      poiSearchDetails: list(
        Type.Object({ poiId: Id, ...texts("accountNumber", "email", "firstName", "lastName").properties }),
      ),
    },
  ),
  getBqCustomerProfileDetails: endpoint(
    readsEnergy,
    {
      poiId: Id,
      ...texts("dailyShapeDate1", "dailyShapeDate2", "dailyShapeDate3", "dailyShapeDate4").properties,
      month: Id,
      year: Id,
    },
    {
      personalDetails: list(texts("columnName", "columnValue")),
      /** `cluster` is the season's id. */
      season: list(Type.Object({ cluster: Id, ...hourly })),
      /** One for each day that was asked; `poiId` 0 stands for a day without loads. */
      dailyLoadShape: list(Type.Object({ poiId: Id, ...hourly })),
    },
  ),
  loadHistoricalAndPredictiveAnalysis: endpoint(
    readsEnergy,
    {
      poiId: Id,
      month: Type.Integer({ minimum: 1, maximum: 12 }),
      year: Type.Integer({ minimum: 1900, maximum: 9999 }),
    },
    { historicalAnalysis: list(Type.Object({ date: Type.String(), ...hourly })) },
  ),
};

const segment = Type.Object({ customerGroupId: Id, customerGroupName: Text(2000), active: Flag });
const segments = {
  getCustomerGroupList: endpoint(
    { pages: ["customer-segment", "eventnotification"] },
    { ...context, active: Text(2) },
    { customerGroup: list(segment) },
  ),
  saveCustomerGroup: endpoint(keepsSegments, { userId: Id, clientId: Id, customerGroup: segment }, {}),
  /** `active` is the present flag: the segment gets the other one. */
  statusUpdateCustomerGroup: endpoint(
    keepsSegments,
    { userId: Id, clientId: Id, customerGroupId: Id, active: Flag },
    {},
  ),
};

/** Networks and user names are two lists joined by commas, position by position. */
export const trackedRow = Type.Object({
  poiId: Id,
  ...texts("firstName", "middleName", "lastName", "fullName", "socialMediaType", "socialMediaRefId")
    .properties,
  active: Flag,
});
/** Row numbers from 1, whatever the names say. */
const trackerRows = { ...context, fromPageNumber: Id, toPageNumber: Id };
const typedPerson = {
  firstName: Text(200),
  lastName: Text(200),
  socialMediaRefId: Text(200),
  ...context,
  active: Text(2),
};
const sourceType = Type.Union([Type.Literal("POI_TWITTER"), Type.Literal("POI_INSTAGRAM")]);

const tracker = {
  getPoiTrackerList: endpoint(tracks, { ...trackerRows, active: Text(2) }, { poiTracker: list(trackedRow) }),
  getTrackerPoiSearchList: endpoint(
    tracks,
    {
      ...trackerRows,
      searchBy: Text(1),
      poiTracker: Type.Object({ ...typedPerson, socialMediaType: Text(50) }),
    },
    { poiTrackers: list(trackedRow) },
  ),
  /** Adds a person with a Twitter user name. */
  savePoiTracker: endpoint(
    tracks,
    { ...context, poiTracker: Type.Object({ ...typedPerson, poiId: Type.Literal(0) }) },
    {},
  ),
  checkSocialDataExtractionPermission: endpoint(
    tracks,
    { ...context, poiId: Id, sourceType },
    { isExtractionPermission: Type.Boolean() },
  ),
};

const listening = {
  /** `topics` is the person's id. */
  insertTopicsBySourceType: endpoint(tracks, { ...context, topics: Id, sourceType }, {}),
  /** The posts of the person `id`, or with -1 those that hold `searchedTopic`. 200 when there are none. */
  getSearchResult: endpoint(
    readsPosts,
    {
      id: Id,
      ...context,
      sourceType,
      searchedTopic: Text(),
      startPage: Id,
      endPage: Id,
      searchLanguage: maybe(Text(1)),
      ...someTexts(
        "resultValue",
        "updatedPost",
        "advancedSearchWord",
        "commentValue",
        "sortType",
        "searchType",
        "analyticValue",
      ).properties,
    },
    {
      columns: list(
        Type.Object({
          ...texts("commentPostedOn", "commentText", "wordCountScore").properties,
          /** Markup: the escaped text with each match in a `mark`. */
          highlightedText: nullable(Type.String()),
          projectDataId: Id,
          positiveScore: Type.Number(),
          negativeScore: Type.Number(),
        }),
      ),
    },
  ),
  /** `flag` is the searched text. */
  sumOfScores: endpoint(
    readsPosts,
    { id: Id, projectId: Id, sourceType, flag: Text() },
    {
      score: Type.Object({ finalScore: Type.Number(), posScore: Type.Number(), negScore: Type.Number() }),
    },
  ),
};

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

export const customers = {
  restBqCustomerProfileWsUrl: { ...subscriber, ...energy },
  restConfigurationWsUrl: { ...segments, ...tracker },
  restListenWsUrl: listening,
  restChartWsUrl: {
    loadSeason: endpoint(
      readsClusters,
      { projectId: Id },
      { season: list(choice), projectGroup: list(choice) },
    ),
    /** A cluster with both kinds of customers has two rows: residential first, then commercial and industrial. */
    loadClusters: endpoint(
      readsClusters,
      { projectId: Id, clientId: Id, season: Id, text: Text(10), projectGroupId: Id },
      {
        clusters: list(
          Type.Object({ cluster: Type.String(), percentage: Type.Number(), season: Id, ...hourly }),
        ),
      },
    ),
  },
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
