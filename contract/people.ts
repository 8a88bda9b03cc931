import { type Static, Type } from "@sinclair/typebox";
import { endpoint, Flag, Id, limitedAs, list, maybe, nullable, Text } from "./endpoint";
import { context, each, rowRange } from "./fields";
import { withWorkbook, workbook } from "./imports";
import { unshownFields } from "./member-rules";

const AnyText = Type.String();
const choice = Type.Object({ key: AnyText, value: AnyText });
export type Choice = Static<typeof choice>;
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
/** Ids joined by "," or "~". */
const IdList = (maxLength = 5000) => Type.String({ maxLength, pattern: "^[0-9,~ -]*$" });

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
const listedPerson = Type.Object({ ...listed, totalCount: Id });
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
  isAdmin: Type.Boolean(),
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
});
export type SentPerson = Static<typeof sentPerson>;

const ticked = { poiId: Id, clientId: Id, projectId: Id, languageId: Id, poiStrId: IdList() };
/** The administrator's view always holds the user list; a manager has it as a menu entry, which can be taken away. */
const keepsPeople = ["admin", { pages: ["poi"], role: "manager" }] as const;
const editsPeople = [...keepsPeople, { pages: ["manageUser"] }] as const;
const helpsPeople = { pages: ["helpdesk"] };

const configuration = {
  /** The user types. A person's login type is the same thing. */
  getGrade: pickList,
  getLoginType: pickList,
  /** The active departments; 200 where there are none. */
  getClass: pickList,
  /** The active team leads and managers, by account id. */
  getReportTo: pickList,
  getLoginStatus: endpoint("signedIn", pickRequest, pickAnswer),
  getPois: endpoint(keepsPeople, criteria, { poi: list(listedPerson) }),
  /** Mails everybody who matches, and answers as `getPois`. */
  getPoisSendCreditionals: endpoint(keepsPeople, criteria, { poi: list(listedPerson) }),
  getPoiDetailsByPoiId: endpoint(
    editsPeople,
    { userId: Id, clientId: Id, projectId: Id, languageId: Id, poiID: Id },
    { poi: list(personRecord) },
  ),
  savePoi: endpoint(editsPeople, { clientId: Id, userId: Id, projectId: Id, poi: sentPerson }, { poiID: Id }),
  getMultuUserChange: endpoint(
    keepsPeople,
    {
      clientId: Id,
      poi: Type.Object({
        ...ticked,
        gradeId: Id,
        classId: Id,
        loginTypeId: Text(12),
        reportTo1: IdList(),
        reportTo2: IdList(),
        status: Flag,
      }),
    },
    {},
  ),
  /** `active` is the present flag: the person gets the other one. */
  statusUpdatePoi: endpoint(
    keepsPeople,
    { userId: Id, clientId: Id, poiId: Id, active: Flag },
    { modifyStatus: Type.Boolean() },
  ),
  sendCredentialsToUser: endpoint(keepsPeople, { clientId: Id, poi: Type.Object(ticked) }, {}),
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

const menu = Type.Object({ menuId: Id, menuName: AnyText, parentMenuId: Id });
export type OfferedMenu = Static<typeof menu>;
const module = Type.Object({ managerId: Id, managerName: AnyText });
const role = { clientId: Id, clientName: Text(), roleId: Id, roleName: Text(100), active: Text(2) };
const roleRow = Type.Object({
  role: Type.Object(role),
  module: nullable(module),
  menuList: AnyText,
  menu: list(menu),
});
export type RoleRow = Static<typeof roleRow>;

export const rolePages = ["manageRole", "manageUserPermission"] as const;
const keepsRoles = { pages: ["manageRole"], role: "admin" } as const;
const permits = { pages: ["manageUserPermission"], role: "admin" } as const;
const result = Type.Boolean();

const roles = {
  manageRole: endpoint(keepsRoles, { clientId: Id }, { manageRole: list(roleRow) }),
  /** The role id 0 adds one. `active` is "on" or "Y" for an active role. */
  saveOrUpdateRole: endpoint(keepsRoles, { userId: Id, role: Type.Object(role) }, { result, roleId: Id }),
  assignMenuPermissions: endpoint(
    keepsRoles,
    { userId: Id, assignedMenus: IdList(), roleId: Id, managerId: Id },
    { result },
  ),
  assignMenuByRole: endpoint(keepsRoles, { roleId: Id }, { result }),
  getManagers: endpoint(
    [keepsRoles, permits],
    { clientId: Id, userId: Id, isAdmin: Flag },
    { managerList: list(module) },
  ),
  getMenusByManager: endpoint([keepsRoles, permits], { managerId: Id }, { menuRoles: list(menu) }),
  getRoles: endpoint(
    permits,
    { clientId: Id, userId: Id },
    { menuRoles: list(Type.Object({ roleId: Id, roleName: AnyText })) },
  ),
  loadUsers: endpoint(
    permits,
    { clientId: Id },
    { users: list(Type.Object({ userId: Id, userName: AnyText })) },
  ),
  getAssignedUsersByRole: endpoint(permits, { roleId: Id }, { users: list(Type.Object({ userId: Id })) }),
  /** `assignedUsers` hold the role afterwards, `currentUsers` do not. */
  assignRolestoCurrentUsers: endpoint(
    permits,
    { assignedUsers: IdList(1_000_000), currentUsers: IdList(1_000_000), roleId: Id, userId: Id },
    {},
  ),
  getCheckedMenusByUser: endpoint(permits, { managerId: Id, userId: Id }, { menuList: AnyText }),
  assignUserPermissions: endpoint(permits, { assignedMenus: IdList(), managerId: Id, userId: Id }, {}),
};

const upload = {
  ...workbook,
  dtsId: Id,
  userId: Id,
  clientId: Id,
  projectId: Id,
  emailList: Text(5000),
  languageId: Id,
  uploadType: Text(),
  /** These three are not read: the workbook names the projects. */
  regType: maybe(nullable(Text())),
  clientName: Text(),
  projectName: nullable(Text()),
};
const uploads = { pages: ["bulkUpload"], role: "admin" } as const;
const pastUpload = Type.Object({
  fileName: AnyText,
  isRunning: Type.Boolean(),
  totalProcessTime: AnyText,
  ...each(["totalRecInserted", "totalRecImported", "totalExceptions"], Id),
});

const imports = {
  /** Answers when the rows are in. `faults` names the first rows that were left out. */
  importBulkUser: endpoint(keepsPeople, upload, { faults: list(AnyText) }, withWorkbook),
  sftpBulkUpload: endpoint(uploads, upload, {}, withWorkbook),
  bulkUploadDetailsInfo: endpoint(uploads, {}, { bulkUploadDetails: list(pastUpload) }),
};

const importedRow = Type.Partial(
  Type.Object({
    ...each(
      ["processStatus", "empId", "clientId", "projectId", "firstName", "middleName", "lastName"],
      AnyText,
    ),
    ...each(
      ["gender", "gradeName", "className", "cellPhone", "email", "userType", "reportToEmail", "dob"],
      AnyText,
    ),
    ...each(["address1", "address2", "city", "state", "zip", "notificationEmailId", "schoolName"], AnyText),
    isRejected: Type.Boolean(),
  }),
);
export type ImportedRow = Static<typeof importedRow>;
/** The rows of the client's latest import of people. */
const importResult = (page: string) =>
  endpoint({ pages: [page] }, context, { importedData: list(importedRow) });

export const people = {
  restConfigurationWsUrl: configuration,
  restAdminWsUrl: { ...helpDesk, ...roles, ...imports },
  restDtsUtilityWsUrl: {
    importUserDetails: importResult("displaySuccessUserImportDetails"),
    importUserDetailsWithLog: importResult("displayFailUserImportDetails"),
  },
};
