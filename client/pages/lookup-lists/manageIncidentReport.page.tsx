import { NativeSelect } from "@mantine/core";
import { useState } from "react";
import { text } from "../../common/labels";
import { openInnerPage } from "../../frame/inner-page";
import { Permitted } from "../../frame/permitted";
import type { Page } from "./kinds";
import { TranslatedList } from "./translated-list";

const page: Page = { templates: { category: "Category.xlsx", location: "Incident_Location.xlsx" } };

const lists = {
  "Manage Category": {
    kind: "category",
    heading: text("lblCategoryList", "Category List"),
    addLabel: "Add Category",
    nameHeader: text("LblNewCategoryName", "Category Name"),
  },
  "Manage Incident Locations": {
    kind: "location",
    heading: "Incident Locations List",
    addLabel: "Add Incident Location",
    nameHeader: "Incident Location Name",
  },
  "Manage Report Actions": {
    kind: "action",
    heading: "Report's Action List",
    addLabel: "Add Report Action",
    nameHeader: "Action Name",
  },
} as const;
type Choice = keyof typeof lists;

function IncidentLists() {
  const [choice, setChoice] = useState<Choice>("Manage Category");
  const picker = (
    <NativeSelect
      id="incidentCategoryAction"
      aria-label="List"
      data={Object.keys(lists)}
      value={choice}
      onChange={(event) => setChoice(event.currentTarget.value as Choice)}
    />
  );
  return <TranslatedList {...lists[choice]} page={page} toolbar={picker} />;
}

openInnerPage(
  <Permitted>
    <IncidentLists />
  </Permitted>,
  "Category",
);
