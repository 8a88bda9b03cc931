/*
 * Gathers the wording for the lists of categories, locations, actions and departments. Each kind
 * has a function that builds its captions, questions and outcome messages under the same names,
 * and commonTexts adds what the kinds share. The function textsOf joins both and lets the page's
 * own texts win, so that code such as saveEntry can take a text by its name without knowing the
 * kind. The labels are looked up on each call, not once when the module loads.
 */
import { text, textUnlessEnglish } from "../../common/texts/labels";
import type { Kind, Page } from "./kinds";

/** A caption whose English wording is the main page's own. */
type Caption = typeof textUnlessEnglish;

/**
 * The caption function comes from textsOf and decides for the two titles alone; the other texts
 * are the same on every page. On the main page it is textUnlessEnglish, so English users read
 * "Edit Category" as written here.
 */
const categoryTexts = (caption: Caption) => ({
  addTitle: caption("addNewCategory", "New Category(s)"),
  editTitle: caption("lblEditCategory", "Edit Category"),
  addName: text("LblNewCategoryName", "Category Name"),
  editName: text("LblNewCategoryName", "Category Name"),
  placeholder: textUnlessEnglish("LblNewCategoryName", "Category Name "),
  nameRequired: text("categoryNameRequired", "Category name is mandatory."),
  askAdd: text("confirmMsgNewCategory", "Do you want to add new category?"),
  askEdit: text("confirmMsgEditCategory", "Do you want to edit category?"),
  saved: text("CT_saveSuccess", "Category saved successfully."),
  updated: text("CT_updateSuccess", "Category updated successfully."),
  notSaved: text("CT_saveFailure", "Category not saved successfully."),
  notUpdated: text("CT_updateFailure", "Category not updated successfully."),
  exists: text(
    "theCategoryNamePovidededIsExist",
    "Category name already exist. Please try with another name.",
  ),
  askActivate: text("activateCatgory", "Do you want to activate category?"),
  askDeactivate: text("deactivateCategory", "Do you want to deactivate category?"),
  activated: text("categoryActivatedSuccess", "Category activated successfully."),
  deactivated: text("categoryDeActivatedSuccess", "Category deactivated successfully"),
});
/**
 * The category's texts set the pattern. A name added there has to be added for the other three
 * kinds as well, or they no longer compile.
 */
type OwnTexts = ReturnType<typeof categoryTexts>;

/**
 * Only the title for adding depends on the page here. The title and the name label for editing use
 * textUnlessEnglish on every page, so their English wording is the one below. The label
 * "IL_locationName" serves three texts, which therefore differ in English only through the wording
 * given with it.
 */
const locationTexts = (caption: Caption): OwnTexts => ({
  addTitle: caption("IL_lblNewIncidentLocation", "New Location(s)"),
  editTitle: textUnlessEnglish("default_lblincidentlocation", "Edit Location"),
  addName: text("IL_locationName", "Incident Location Name"),
  editName: textUnlessEnglish("IL_locationName", "Location Name"),
  placeholder: text("IL_locationName", "Incident Location Name"),
  nameRequired: text("incidentLocationRequired", "Incident location name is mandatory."),
  askAdd: text("confirmMsgNewLocation", "Do you want to add new incident location?"),
  askEdit: text("confirmMsgEditLocation", "Do you want to edit incident location?"),
  saved: text("IL_saveSuccess", "Incident Location saved successfully."),
  updated: text("IL_updateSuccess", "Incident Location updated successfully."),
  notSaved: text("IL_saveFailure", "Incident Location not saved successfully."),
  notUpdated: text("IL_updateFailure", "Incident Location not updated successfully."),
  exists: text(
    "theIncidentLocationNamePovidededIsExist",
    "Incident location name is already exist. Please try with another name.",
  ),
  askActivate: text("IL_activateLocation", "Do you want to activate Incident Location?"),
  askDeactivate: text("IL_deactivateLocation", "Do you want to deactivate Incident Location?"),
  activated: text("ILActivatedSuccess", "Incident location activated successfully."),
  deactivated: text("ILDeActivatedSuccess", "Incident location deactivated successfully"),
});

/**
 * Four texts share the label "lblActionName": the edit title, both name labels and the
 * placeholder. A changed translation of it shows in all four, while three of them keep their own
 * wording in English.
 */
const actionTexts = (caption: Caption): OwnTexts => ({
  addTitle: caption("lblNewReportActions", "New Report Action(s)"),
  editTitle: textUnlessEnglish("lblActionName", "Edit Report Action"),
  addName: text("lblActionName", "New Report Action"),
  editName: textUnlessEnglish("lblActionName", "Report Action Name"),
  placeholder: textUnlessEnglish("lblActionName", "Report Action Name"),
  nameRequired: text("actionNameRequired", "Action name is mandatory."),
  askAdd: text("confirmMsgNewAction", "Do you want to add new action?"),
  askEdit: text("confirmMsgEditAction", "Do you want to edit action?"),
  saved: text("RA_saveSuccess", "Action saved successfully."),
  updated: text("RA_updateSuccess", "Report action updated successfully."),
  notSaved: text("RA_saveFailure", "Action not saved successfully."),
  notUpdated: text("RA_updateFailure", "Action not updated successfully."),
  exists: text(
    "theReportActionNamePovidededIsExist",
    "Action name is already exist. Please try with another name.",
  ),
  askActivate: text("RA_activateLocation", "Do you want to activate action?"),
  askDeactivate: text("RA_deactivateLocation", "Do you want to deactivate action?"),
  activated: text("RAActivatedSuccess", "Report action activated successfully."),
  deactivated: text("RADeActivatedSuccess", "Report action deactivated successfully"),
});

/**
 * It takes no caption function, so its texts do not depend on the page; textsOf still passes one,
 * which is ignored. Both failure messages share the label "lists_notSaved", and only the English
 * wording tells a failed update from a failed save.
 */
const departmentTexts = (): OwnTexts => ({
  addTitle: textUnlessEnglish("default_addclass", "New Department(s)"),
  editTitle: textUnlessEnglish("default_classdetails", "Edit Department"),
  addName: textUnlessEnglish("default_classname", "Department Name"),
  editName: textUnlessEnglish("default_classname", "Department Name"),
  placeholder: textUnlessEnglish("default_classname", "Department Name "),
  nameRequired: textUnlessEnglish("default_missingclassname", "Department name is mandatory."),
  askAdd: textUnlessEnglish("default_confirminsertclass", "Do you want to add new department?"),
  askEdit: textUnlessEnglish("default_confirmupdateclass", "Do you want to edit Department?"),
  saved: textUnlessEnglish("default_successinsertclass", "Department saved successfully."),
  updated: textUnlessEnglish("default_successupdateclass", "Department updated successfully."),
  notSaved: text("lists_notSaved", "Department not saved successfully."),
  notUpdated: textUnlessEnglish("lists_notSaved", "Department not updated successfully."),
  exists: textUnlessEnglish(
    "default_classexists",
    "Department name already exist. Please try with another name.",
  ),
  askActivate: textUnlessEnglish("default_confirmactivateclass", "Do you want to activate department?"),
  askDeactivate: textUnlessEnglish("default_confirmdeactivateclass", "Do you want to deactivate department?"),
  activated: textUnlessEnglish("default_successactivateclass", "Department activated successfully"),
  deactivated: textUnlessEnglish("default_successdeactivateclass", "Department deactivated successfully"),
});

/**
 * The keys must cover every Kind, because textsOf looks its function up here without a fallback.
 */
const byKind = {
  category: categoryTexts,
  location: locationTexts,
  action: actionTexts,
  department: departmentTexts,
};

/**
 * The kind matters only for the database message, where departments have their own English
 * wording.
 */
function commonTexts(kind: Kind) {
  return {
    save: text("default_save", "Save"),
    cancel: text("default_cancel", "Cancel"),
    database:
      kind === "department"
        ? textUnlessEnglish("default_error_databaseexception", "Database Exception.")
        : text("default_error_databaseexception", "Database Exception"),
    addType: text("category_types", "Category Type"),
    editType: text("labelCategoryType", "Positive/Negative Category"),
    /** The title and buttons of every question. */
    question: {
      title: text("default_confirmmessage", "Confirm Message"),
      yes: text("default_yes", "Yes"),
      no: text("inbox_no", "No"),
    },
  };
}

/**
 * Callers get every name filled, whatever the kind, so they need no check for a missing text.
 */
export type ListTexts = OwnTexts & ReturnType<typeof commonTexts>;

/**
 * The order of the spreads matters: a later one replaces texts of the same name. The page for
 * report actions gives editTitle as "Edit Action", which thus wins over "Edit Report Action" from
 * actionTexts, while the names it leaves out keep their values. The replacement is shallow, so a
 * page that gave its own question would have to give the title and both buttons. If a page has no
 * texts, the last spread adds nothing.
 */
export const textsOf = (kind: Kind, page: Page): ListTexts => ({
  ...byKind[kind](page.isMain ? textUnlessEnglish : text),
  ...commonTexts(kind),
  ...page.texts,
});
