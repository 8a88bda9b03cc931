import { text } from "../../common/labels";
import type { Kind, Page } from "./kinds";

/** A caption that the main page has in English only. */
type Caption = typeof text;

const categoryTexts = (caption: Caption) => ({
  addTitle: caption("addNewCategory", "New Category(s)"),
  editTitle: caption("lblEditCategory", "Edit Category"),
  addName: text("LblNewCategoryName", "Category Name"),
  editName: text("LblNewCategoryName", "Category Name"),
  placeholder: "Category Name ",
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
type OwnTexts = ReturnType<typeof categoryTexts>;

const locationTexts = (caption: Caption): OwnTexts => ({
  addTitle: caption("IL_lblNewIncidentLocation", "New Location(s)"),
  editTitle: "Edit Location",
  addName: text("IL_locationName", "Incident Location Name"),
  editName: "Location Name",
  placeholder: "Incident Location Name",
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

const actionTexts = (caption: Caption): OwnTexts => ({
  addTitle: caption("lblNewReportActions", "New Report Action(s)"),
  editTitle: "Edit Report Action",
  addName: text("lblActionName", "New Report Action"),
  editName: "Report Action Name",
  placeholder: "Report Action Name",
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

const departmentTexts = (): OwnTexts => ({
  addTitle: "New Department(s)",
  editTitle: "Edit Department",
  addName: "Department Name",
  editName: "Department Name",
  placeholder: "Department Name ",
  nameRequired: "Department name is mandatory.",
  askAdd: "Do you want to add new department?",
  askEdit: "Do you want to edit Department?",
  saved: "Department saved successfully.",
  updated: "Department updated successfully.",
  notSaved: "Department not saved successfully.",
  notUpdated: "Department not updated successfully.",
  exists: "Department name already exist. Please try with another name.",
  askActivate: "Do you want to activate department?",
  askDeactivate: "Do you want to deactivate department?",
  activated: "Department activated successfully",
  deactivated: "Department deactivated successfully",
});

const byKind = {
  category: categoryTexts,
  location: locationTexts,
  action: actionTexts,
  department: departmentTexts,
};
const inEnglish: Caption = (_key, builtIn) => builtIn;

function commonTexts(kind: Kind) {
  const label = kind === "department" ? inEnglish : text;
  return {
    save: label("default_save", "Save"),
    cancel: label("default_cancel", "Cancel"),
    database:
      kind === "department"
        ? "Database Exception."
        : text("default_error_databaseexception", "Database Exception"),
    addType: text("category_types", "Category Type"),
    editType: text("labelCategoryType", "Positive/Negative Category"),
    /** The title and buttons of every question. */
    question: {
      title: label("default_confirmmessage", "Confirm Message"),
      yes: label("default_yes", "Yes"),
      no: label("inbox_no", "No"),
    },
  };
}

export type ListTexts = OwnTexts & ReturnType<typeof commonTexts>;

export const textsOf = (kind: Kind, page: Page): ListTexts => ({
  ...byKind[kind](page.isMain ? inEnglish : text),
  ...commonTexts(kind),
  ...page.texts,
});
