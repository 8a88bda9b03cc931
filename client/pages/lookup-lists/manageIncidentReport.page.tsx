/*
 * Shows the category, location and action lists on one page, one at a time, with a select in the
 * toolbar to switch between them. The choice is the only state here: it picks an entry of `lists`,
 * whose fields become the props of TranslatedList.
 */
import { NativeSelect } from "@mantine/core";
import { useState } from "react";
import { text, textUnlessEnglish } from "../../common/texts/labels";
import { openInnerPage } from "../../frame/inner-page";
import { Permitted } from "../../frame/permitted";
import type { Page } from "./kinds";
import { TranslatedList } from "./translated-list";

/**
 * The action list has no template here, as bulk uploads from this kind of page go to the category
 * or location endpoint.
 */
const page: Page = { templates: { category: "Category.xlsx", location: "Incident_Location.xlsx" } };

/**
 * The keys double as the option values of the select, so they must stay the same in all languages;
 * `choice` is the label that people see.
 */
const lists = {
  "Manage Category": {
    kind: "category",
    choice: textUnlessEnglish("lblCategoryList", "Manage Category"),
    heading: text("lblCategoryList", "Category List"),
    addLabel: text("addCategoryTitle", "Add Category"),
    nameHeader: text("LblNewCategoryName", "Category Name"),
  },
  "Manage Incident Locations": {
    kind: "location",
    choice: textUnlessEnglish("IL_heading", "Manage Incident Locations"),
    heading: text("IL_heading", "Incident Locations List"),
    addLabel: text("IL_addLocationTitle", "Add Incident Location"),
    nameHeader: text("IL_locationName", "Incident Location Name"),
  },
  "Manage Report Actions": {
    kind: "action",
    choice: textUnlessEnglish("lblreportActionsList", "Manage Report Actions"),
    heading: text("lblreportActionsList", "Report's Action List"),
    addLabel: textUnlessEnglish("lnkAddreportActions", "Add Report Action"),
    nameHeader: textUnlessEnglish("lblActionName", "Action Name"),
  },
} as const;
type Choice = keyof typeof lists;

function IncidentLists() {
  const [choice, setChoice] = useState<Choice>("Manage Category");
  const picker = (
    <NativeSelect
      id="incidentCategoryAction"
      aria-label="List"
      data={Object.entries(lists).map(([value, { choice: label }]) => ({ value, label }))}
      value={choice}
      onChange={(event) => setChoice(event.currentTarget.value as Choice)}
    />
  );
  // `choice` belongs to the select alone and is taken out, so that the rest can be spread as
  // props.
  const { choice: _, ...list } = lists[choice];
  // Without a key, React keeps the same TranslatedList when the choice changes, so state inside it
  // outlives the switch unless it is reset there.
  return <TranslatedList {...list} page={page} toolbar={picker} />;
}

openInnerPage(
  <Permitted>
    <IncidentLists />
  </Permitted>,
  "Category",
);
