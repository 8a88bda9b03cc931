import { Type } from "@sinclair/typebox";
import { endpoint, Flag, Id, limitedAs, list, maybe, Text } from "./endpoint";
import { context } from "./fields";

const editsClients = { pages: ["createprojectclient"] } as const;
const editsInviteCodes = { pages: ["createprojectclient", "manageInviteCode"] } as const;
const registerType = Type.Union([Type.Literal("SFTP"), Type.Literal("INV")]);
const names = {
  clientcode: Text(100),
  clientname: Text(200),
  projectcode: Text(100),
  projectname: Text(200),
};
/** As stored: the typed ones may differ by blanks, for one. */
const storedNames = { clientName: Type.String(), projectName: Type.String() };
const projectFlags = { otpAuthFlag: Flag, escaltionFlag: Flag, surveyFlag: Flag, junkEmailFlag: Flag };
const clientProject = {
  mode: Id,
  country: Id,
  language: Id,
  ...names,
  emergencyContactNumber: Text(50),
  timeZoneId: Text(100),
  ...projectFlags,
};

export const clients = {
  restAdminWsUrl: {
    loadClients: endpoint(
      "signedIn",
      {},
      { clients: list(Type.Object({ clientId: Id, clientName: Type.String() })) },
    ),
    loadProjects: endpoint("signedIn", context, {
      projects: list(Type.Object({ projectId: Id, projectName: Type.String(), clientId: Id })),
    }),
    loadProjectGroups: endpoint(
      "signedIn",
      { projectId: Id },
      {
        projects: list(
          Type.Object({ projectGroupId: Id, projectGroupName: Type.String(), htmlName: Type.String() }),
        ),
      },
    ),
    loadTimeZoneList: endpoint(
      "public",
      {},
      {
        timeZones: list(
          Type.Object({
            timeZoneId: Type.String(),
            timeZoneName: Type.String(),
            timeZoneOffset: Type.String(),
          }),
        ),
      },
      limitedAs.reads,
    ),
    countryForVoxtrel: endpoint(
      "public",
      {},
      { countryList: list(Type.Object({ countryId: Id, countryName: Type.String() })) },
      limitedAs.reads,
    ),
    /** The caller's own client comes first. */
    loadProjectClients: endpoint(
      editsClients,
      {},
      {
        clients: list(
          Type.Object({
            clientCode: Type.String(),
            clientName: Type.String(),
            registerType,
            /** -1 where the client has none. */
            countryId: Id,
            languageId: Id,
          }),
        ),
        mayFoundClients: Type.Boolean(),
      },
    ),
    /**
     * Mode 2 asks for the client's code, 3 its name, 4 the project's code, 5 its name. 200 is free, 100 taken. A
     * project's are unique within the client of this code.
     */
    validateClientProjectCodeandName: endpoint(editsClients, { mode: Id, ...names }, {}),
    /** An unknown client code founds a client; a known one adds the project to it. */
    saveClientProject: endpoint(editsClients, clientProject, storedNames),
    saveInviteCodeClientProject: endpoint(
      editsClients,
      { ...clientProject, isSingleReporting: Flag },
      storedNames,
    ),
    getClientRegisterType: endpoint(
      editsClients,
      { imode: Id, clientCode: Text(100), clientName: Text(200) },
      { registerType },
    ),
    getClientByRegType: endpoint(
      editsClients,
      { imode: Id, registerType },
      {
        clients: list(
          Type.Object({
            clientId: Id,
            clientName: Type.String(),
            clientCode: Type.String(),
            active: Flag,
            isPassResetQue: Flag,
            countryId: Id,
            languageId: Id,
          }),
        ),
      },
    ),
    loadUserProjectsAscOrder: endpoint(
      { pages: [...editsInviteCodes.pages, "helpdesk", "manageUser"] },
      context,
      {
        projects: list(
          Type.Object({
            projectId: Id,
            projectName: Type.String(),
            projectCode: Type.String(),
            timezone: Type.String(),
            isSingleReporting: Flag,
            ...projectFlags,
          }),
        ),
      },
    ),
    /** Only the ids count; -1 is none, and a missing one stays as it is. */
    setCountryAndLangByClient: endpoint(
      editsClients,
      {
        clientId: Id,
        clientName: Text(200),
        clientCode: Text(200),
        countryId: maybe(Id),
        countryName: Text(),
        languageId: maybe(Id),
        language: Text(),
        registerType,
      },
      {},
    ),
    /** What is not sent stays as it is. */
    setProjectTimeZone: endpoint(
      editsClients,
      { timeZoneId: maybe(Text(100)), projectId: Id, ...Type.Partial(Type.Object(projectFlags)).properties },
      {},
    ),
    setClientActivation: endpoint(
      { ...editsClients, role: "operator" },
      { clientId: Id, projectId: Id, clientActivationFlag: Flag },
      {},
    ),
    /** The activation flag is not read. */
    setPassResQueActivation: endpoint(
      editsClients,
      { clientId: Id, isPassResetQue: Flag, clientActivationFlag: Flag },
      {},
    ),
    loadInviteCodeList: endpoint(
      editsInviteCodes,
      { projectId: Id },
      {
        inviteCode: list(
          Type.Object({
            inviteCodeId: Id,
            userType: Type.String(),
            inviteCode: Type.String(),
            reportTo: Type.String(),
            limit: Id,
            usedLimit: Id,
            issueDate: Type.String(),
            expiryDate: Type.String(),
            active: Flag,
          }),
        ),
      },
    ),
    /** The limit "-1" and an empty date stay as they are. The date is MM/DD/YYYY or YYYY-MM-DD. */
    editInviteCodeDetails: endpoint(
      editsInviteCodes,
      { limit: Text(50), expiryDate: Text(50), inviteCodeId: Id },
      {},
    ),
  },
};
