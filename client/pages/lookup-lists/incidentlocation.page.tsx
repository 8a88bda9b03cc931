/*
 * Opens the incident locations as a page of their own, edited with a text per language because
 * isMain is not set. It replaces the title and name label of the edit form with its own wording,
 * and has no templates for an import.
 */
import { text, textUnlessEnglish } from "../../common/texts/labels";
import { openInnerPage } from "../../frame/inner-page";
import { Permitted } from "../../frame/permitted";
import { TranslatedList } from "./translated-list";

openInnerPage(
  <Permitted>
    <TranslatedList
      kind="location"
      page={{
        texts: {
          editTitle: textUnlessEnglish("default_lblincidentlocation", "Edit Incident Location"),
          editName: text("IL_locationName", "Incident Location Name"),
        },
      }}
      heading={text("IL_heading", "Incident Locations List")}
      addLabel={text("IL_addLocationTitle", "Add Incident Location")}
      nameHeader={text("IL_locationName", "Incident Location Name")}
    />
  </Permitted>,
  "Incident Location",
);
