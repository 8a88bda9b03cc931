import { type Static, Type } from "@sinclair/typebox";
import { endpoint, Flag, formEndpoint, Id, limitedAs, list, maybe, nullable, Text } from "./endpoint";
import { each, rowRange } from "./fields";
import { unshownFields } from "./member-rules";
import { AnyText, IdList, managesPeople } from "./people/fields";
import { importResult, imports } from "./people/imports";
import { roles } from "./people/roles";

const choice = Type.Object({ key: AnyText, value: AnyText });
const pickRequest = {
  clientId: Id,
  userId: maybe(Id),
  projectId: maybe(Id),
  loginTypeId: maybe(Id),
  languageId: maybe(Id),
};
const pickAnswer = { poiLists: list(choice) };
/** Strangers get the lists of those clients only that let them register. */
const pickList = endpoint("signedInOrStranger", pickRequest, pickAnswer, limitedAs.reads);

const optional = (maxLength = 200) => maybe(Text(maxLength));

/** "-1" does not restrict. */
const criteria = {
  userId: Id,
  clientId: Id,
  projectId: Id,
  ...rowRange,
  firstName: Text(),
  lastName: Text(),
  gender: Text(2),
  classText: Text(2000),
  searchWord: Text(),
  orderBy: Text(20),
  languageId: Id,
  grade: Text(),
  active: Text(2),
  txtCreatedVal: optional(10),
};
export type Criteria = Static<ReturnType<typeof Type.Object<typeof criteria>>>;

const listed = {
  poiId: Id,
  firstName: AnyText,
  lastName: AnyText,
  email: AnyText,
  active: Flag,
  grade: AnyText,
  gradeName: AnyText,
  classId: AnyText,
  className: AnyText,
  reportToId: AnyText,
};
const flags = { isAdmin: Type.Boolean(), isStakeholder: Type.Boolean() };
/**
 * `isReached`: the caller may change the entry, unless it is the own one.
 * `mark`: the login name in brackets, where somebody else in the list has the same name.
 */
const listedPerson = Type.Object({
  ...listed,
  ...flags,
  isReached: Type.Boolean(),
  mark: AnyText,
  totalCount: Id,
});
export type ListedPerson = Static<typeof listedPerson>;

const personRecord = Type.Object({
  ...listed,
  ...each(unshownFields, AnyText),
  ...each(["middleName", "userName", "gender", "address1", "cellPhone", "accountNo", "poiImage"], AnyText),
  loginTypeId: AnyText,
  /** The name of the login type. What the person signs in with is `signInName`. */
  loginName: AnyText,
  signInName: AnyText,
  reportToStr: AnyText,
  superiors: list(choice),
  ...flags,
  /** Why the caller may not change the entry; otherwise empty. */
  whyUnchangeable: AnyText,
  /** "N": the caller may not change the address. */
  passwordChangedStatus: Flag,
});
export type PersonRecord = Static<typeof personRecord>;

const sentPerson = Type.Object({
  ...each(unshownFields, optional()),
  ...each(
    ["middleName", "userName", "address1", "accountNumber", "emailChange", "employeeCodeChange"],
    optional(500),
  ),
  ...each(["customerGroup", "socialMediaType", "parentConcent", "poiImage", "imageUpload"], optional()),
  poiId: Id,
  active: Flag,
  firstName: Text(100),
  lastName: Text(100),
  gender: Type.String({ pattern: "^[MF]?$" }),
  cellPhone: Text(40),
  email: Text(254),
  classId: Id,
  grade: Id,
  loginTypeId: Text(12),
  reportToStr: nullable(IdList()),
  languageId: maybe(Id),
  /** Missing in what `manageUser` sends: that form has a middle name, and no address. */
  isAdmin: maybe(Type.Boolean()),
  /** False: the entry was somebody else's. See `mayBeOther`. */
  isSamePerson: maybe(Type.Boolean()),
});
export type SentPerson = Static<typeof sentPerson>;

/** In how many days the last mail goes out. An organisation that is not released sends few a day. */
const daysToWait = maybe(Id);
const ticked = { poiId: Id, clientId: Id, projectId: Id, languageId: Id, poiStrId: IdList() };
const editsPeople = [...managesPeople, { pages: ["manageUser"] }] as const;
const helpsPeople = { pages: ["helpdesk"] } as const;

const configuration = {
  /** The user types. A person's login type is the same thing. */
  getGrade: pickList,
  getLoginType: pickList,
  /** The active departments; 200 where there are none. */
  getClass: pickList,
  /** The active team leads and managers, by account id. */
  getReportTo: pickList,
  getLoginStatus: endpoint("signedIn", pickRequest, pickAnswer),
  getPois: endpoint(managesPeople, criteria, { poi: list(listedPerson) }),
  /** Mails everybody who matches, and answers as `getPois`. */
  getPoisSendCreditionals: endpoint(managesPeople, criteria, { poi: list(listedPerson), daysToWait }),
  getPoiDetailsByPoiId: endpoint(
    editsPeople,
    { userId: Id, clientId: Id, projectId: Id, languageId: Id, poiID: Id },
    { poi: list(personRecord) },
  ),
  savePoi: formEndpoint(
    editsPeople,
    { clientId: Id, userId: Id, projectId: Id, poi: sentPerson },
    { poiID: Id, daysToWait },
  ),
  getMultuUserChange: endpoint(
    managesPeople,
    {
      clientId: Id,
      /** What is missing stays as it is. */
      poi: Type.Object({
        ...ticked,
        gradeId: maybe(Id),
        classId: maybe(Id),
        loginTypeId: Text(12),
        reportTo1: maybe(IdList()),
        reportTo2: IdList(),
        status: maybe(Flag),
      }),
    },
    {},
  ),
  /** `active` is the present flag: the person gets the other one. */
  statusUpdatePoi: endpoint(
    managesPeople,
    { userId: Id, clientId: Id, poiId: Id, active: Flag },
    { modifyStatus: Type.Boolean() },
  ),
  sendCredentialsToUser: endpoint(managesPeople, { clientId: Id, poi: Type.Object(ticked) }, { daysToWait }),
  /** 201 where the client has no administrator to write to. */
  sendSupportCredentials: endpoint(helpsPeople, { clientId: Id }, {}),
};

const cells = Type.Object({ cell: list(Type.Object({ columnName: AnyText, columnData: AnyText })) });
export type CellRow = Static<typeof cells>;

const helpDesk = {
  getHelpDesk: endpoint(
    helpsPeople,
    {},
    {
      helpDeskSearchInfo: list(
        Type.Object({ description: AnyText, imode: Id, procedurename: AnyText, type: Id }),
      ),
    },
  ),
  getHelpDeskSearchResult: endpoint(
    { pages: ["helpdesk", "manageUser"] },
    {
      imode: Id,
      ...each(["firstname", "lastname", "email"], Text()),
      clientId: Id,
      projectId: Id,
      loginname: Text(),
    },
    { row: list(cells), hasMore: Type.Boolean() },
  ),
};

export const people = {
  restConfigurationWsUrl: configuration,
  restAdminWsUrl: { ...helpDesk, ...roles, ...imports },
  restDtsUtilityWsUrl: {
    importUserDetails: importResult("displaySuccessUserImportDetails"),
    importUserDetailsWithLog: importResult("displayFailUserImportDetails"),
  },
};
