/*
 * Declares, for each call on an organisation's lookup lists, who may make it, what it sends and
 * what it gets back. Field groups are defined once at the top and spread into the endpoints, so a
 * change to one group reaches each request or answer built from it. Categories, locations, report
 * actions and departments share one pattern: a list, the labels of one entry by language, a save,
 * a switch and a workbook upload. Risk types and resolution options are saved as one nested object
 * instead, and their switch reads `active` the other way round.
 */
import { Type } from "@sinclair/typebox";
import { type Access, endpoint, Flag, formEndpoint, Id, list, maybe, nullable, Text } from "./endpoint";
import { ActiveFilter, CategoryType, context } from "./fields";
import { withWorkbook, workbook } from "./imports";

/** Roomy, so that a name that is too long gets the list's own refusal; percent-encoding makes a character up to 12 long. */
const Name = Text(20_000);
/** Entries "labelId~languageId~text" joined by "|". */
const clientLabel = Text(200_000);

// Answers carry plain text. `name` is the base name, the alias what people are shown.
const entry = { id: Id, name: Text(), aliasName: Text(), active: Flag };
/**
 * Kept apart from `label` because report actions add `labelId` where the other lists have `id`.
 */
const inLanguage = { languageId: Id, languageName: Text(), name: Text() };
/**
 * Locations and departments use this object whole, while categories spread its `properties` to add
 * their own fields, so it has to stay an object schema.
 */
const label = Type.Object({ id: Id, ...inLanguage });
/** How many reports have the entry: all of them show a new name. */
const pastReports = Id;
/** How many of them stakeholders' team leads can read once the category is positive, and not before. */
const openedAsPraise = Id;
/**
 * Both fields are required in answers, but the category save wraps them in `Type.Partial`, so a
 * save may leave out either one.
 */
const ofCategory = { categoryType: CategoryType, gradeIds: Text() };
/** Without a language, the account's. */
const listing = { clientId: Id, languageId: maybe(Id) };
/**
 * Each save adds the entry's own id and text to these. The sequence save does not spread them,
 * since it needs no user or project.
 */
const saving = { clientLabel, userId: Id, projectId: Id, clientId: Id };
/** `active` is the wanted state. */
const switching = { active: Flag, clientId: maybe(Id) };

/**
 * Whoever spreads this must also pass `withWorkbook`, as both upload forms below do. A file of 100
 * MiB becomes about 133.3 MiB in base64, which leaves under 2 MiB of the 135 for the other fields.
 */
const upload = { ...workbook, userId: Id, projectId: Id, clientId: Id, languageId: Id };
/** Administrators reach all four lists on the page `administration`, which is in nobody's menu. */
const editsCategories = ["admin", { pages: ["manageIncidentReport", "category"] }] as const;
const editsLocations = ["admin", { pages: ["manageIncidentReport", "incidentlocation"] }] as const;
/**
 * The sequence save names the same pages without "admin", so a change here does not reach it.
 */
const editsActions = ["admin", { pages: ["manageIncidentReport", "reportactions"] }] as const;

/**
 * The `const` type parameter keeps the literal type of the argument, so `endpoint` sees the same
 * access type as if it were written in place.
 */
const ownUpload = <const Who extends Access>(access: Who) =>
  endpoint(
    access,
    {
      ...upload,
      emailId: maybe(Text()),
      reqstackHolderFlag: maybe(Text(5)),
      regType: maybe(nullable(Text())),
    },
    {},
    withWorkbook,
  );
/**
 * One value serves both categories and locations, so a change affects both. Unlike `ownUpload`, it
 * requires `dtsId`, `emailList` and `uploadType`, and its access names no "admin".
 */
const announcedUpload = endpoint(
  { pages: ["manageIncidentReport"] },
  { ...upload, dtsId: Id, emailList: Text(10_000), uploadType: Text() },
  {},
  withWorkbook,
);

/**
 * Covers the save and the switch. The list is also open to the page `eventnotification`, which can
 * thus read risk types without changing them.
 */
const editsRiskTypes = { pages: ["riskType"] } as const;
const editsResolutions = { pages: ["resolution-option-type"] } as const;
const inClient = { userId: Id, clientId: Id };
const filter = { ...context, active: ActiveFilter };
const riskType = Type.Object({ id: Id, name: Name, active: Flag });
/**
 * Left as bare fields because the list and the save each add a different `resolutionAction`.
 */
const resolutionOption = { resolutionId: Id, resolutionName: Name, active: Flag };
const resolutionAction = Type.Object({ actionId: Id, actionName: Text() });
/**
 * A save names the action by its id alone; the list also gives the action's name.
 */
const sentOption = Type.Object({ ...resolutionOption, resolutionAction: Type.Object({ actionId: Id }) });

/**
 * Mind the two meanings of `active`: to switch off an active entry, a category request sends the
 * inactive flag, but a risk type request sends the active one.
 */
export const lookupLists = {
  restVoxtrelWsUrl: {
    loadAdminCategoryList: endpoint(editsCategories, listing, {
      categoryList: list(Type.Object({ ...entry, ...ofCategory })),
    }),
    loadCategoryClientLabelById: endpoint(
      editsCategories,
      { clientId: Id, categoryId: Id },
      {
        categoryList: list(Type.Object({ ...label.properties, ...ofCategory })),
        pastReports,
        openedAsPraise,
      },
    ),
    saveOrUpdateCategory: formEndpoint(
      editsCategories,
      { categoryId: Id, categoryText: Name, ...saving, ...Type.Partial(Type.Object(ofCategory)).properties },
      {},
    ),
    activateDeactivateCategoryByID: endpoint(editsCategories, { ...switching, categoryId: Id }, {}),
    categoryBulkUpload: ownUpload(editsCategories),

    loadAdminIncidentLocationList: endpoint(editsLocations, listing, {
      incidentLocations: list(Type.Object(entry)),
    }),
    loadIncidentLocationClientLabelById: endpoint(
      editsLocations,
      { clientId: Id, locationId: Id },
      { incidentLocations: list(label), pastReports },
    ),
    saveOrUpdateIncidentLocation: formEndpoint(
      editsLocations,
      { locationId: Id, locationText: Name, ...saving },
      {},
    ),
    activateDeactivateLocationByID: endpoint(editsLocations, { ...switching, locationId: Id }, {}),
    locationBulkUpload: ownUpload(editsLocations),

    /** `labelId` is the action's id. */
    loadAdminReportsActionsList: endpoint(editsActions, listing, {
      teacherResponseActions: list(
        Type.Object({
          labelId: Id,
          name: Text(),
          aliaseName: Text(),
          isClosed: Flag,
          seqId: nullable(Id),
          active: Flag,
        }),
      ),
    }),
    /** `labelId` is the label's id. */
    loadReportActionClientLabelById: endpoint(
      editsActions,
      { clientId: Id, actionId: Id },
      {
        teacherResponseActions: list(Type.Object({ labelId: Id, ...inLanguage, isClosed: Flag })),
        pastReports,
      },
    ),
    saveOrUpdateReportAction: formEndpoint(
      editsActions,
      { actionId: Id, actionText: Name, ...saving, isClosed: maybe(Flag) },
      {},
    ),
    activateDeactivateReportActionByID: endpoint(editsActions, { ...switching, actionId: Id }, {}),
    /** Here `clientLabel` holds entries "actionId~number~userId". */
    saveOrUpdateReportActionSequence: formEndpoint(
      { pages: ["manageIncidentReport", "reportactions"] },
      { clientLabel, clientId: maybe(Id) },
      {},
    ),
    reportActionBulkUpload: ownUpload(editsActions),

    loadDepartmentList: endpoint("admin", listing, { departments: list(Type.Object(entry)) }),
    loadDepartmentClientLabelById: endpoint(
      "admin",
      { clientId: Id, departmentId: Id },
      { departments: list(label) },
    ),
    saveOrUpdateDepartment: formEndpoint("admin", { departmentId: Id, departmentText: Name, ...saving }, {}),
    activateDeactivateDepartmentByID: endpoint("admin", { ...switching, departmentId: Id }, {}),
    departmentBulkUpload: ownUpload("admin"),
  },
  restDtsUtilityWsUrl: {
    categoryBulkUpload: announcedUpload,
    locationBulkUpload: announcedUpload,
    downloadTemplate: endpoint(
      "manager",
      { dtsTemplateName: Text(), ...inClient, regType: maybe(nullable(Text())) },
      { fileName: Text(), fileType: Text(), filesize: Text(), fileContent: Type.String(), fileUrl: Text() },
    ),
  },
  restConfigurationWsUrl: {
    getRiskTypeList: endpoint({ pages: ["riskType", "eventnotification"] }, filter, {
      riskTypes: list(riskType),
    }),
    saveRiskType: formEndpoint(editsRiskTypes, { ...inClient, riskType }, {}),
    /** `active` is the present flag: the entry gets the other one. */
    statusUpdateRiskType: endpoint(editsRiskTypes, { ...inClient, riskTypeId: Id, active: Flag }, {}),

    getResolutionActionDataList: endpoint(
      { pages: ["resolution-option-type", "eventnotification"] },
      { ...inClient, projectId: Id },
      { resolutionAction: list(resolutionAction) },
    ),
    getResolutionOptionList: endpoint({ pages: ["resolution-option-type", "eventnotification"] }, filter, {
      resolutionOption: list(Type.Object({ ...resolutionOption, resolutionAction })),
    }),
    saveResolutionOption: formEndpoint(editsResolutions, { ...inClient, resolutionOption: sentOption }, {}),
    /** `active` is the present flag, as for risk types. */
    statusUpdateResolutionOption: endpoint(
      editsResolutions,
      { ...inClient, resolutionOptionId: Id, active: Flag },
      {},
    ),
  },
};
