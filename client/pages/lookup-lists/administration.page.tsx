/*
 * Puts the category, location, action and department lists on the tabs of one page and opens it
 * inside Permitted. The selected tab is the component's own state: it decides which list
 * useListScreen serves, and with it the rows, the actions column, the dialogs and the handler of
 * the add button. The four grids share that one query, so a grid whose tab is not selected turns
 * the rows into an empty array instead of showing another list's entries. columnsOf starts from
 * the name column and adds what the kind needs.
 */
import { Tabs, VisuallyHidden } from "@mantine/core";
import { useState } from "react";
import { text, textUnlessEnglish } from "../../common/texts/labels";
import { openInnerPage } from "../../frame/inner-page";
import { Permitted } from "../../frame/permitted";
import { type Column, DataGrid, labelledGridTexts, StatusBadge } from "../../parts/grid";
import { ListPage, Panel } from "../../parts/list-page";
import { EntryName } from "./entry-name";
import { type Entry, type Kind, kinds, type Page } from "./kinds";
import classes from "./lookup-lists.module.css";
import { SharedListNote } from "./shared-list-note";
import { useListScreen } from "./use-list-screen";

/**
 * Kept outside the component, so that useListScreen gets the same object at every render.
 */
const page: Page = {
  isMain: true,
  templates: {
    category: "Category.xlsx",
    location: "Location.xlsx",
    action: "Report_Action.xlsx",
    department: "Department.xlsx",
  },
};
/**
 * The labels are looked up once, when the module runs, and not at each render.
 */
const lists = {
  category: {
    title: text("inbox_category", "Category"),
    add: text("addCategoryTitle", "Add Category"),
    name: text("LblNewCategoryName", "Category Name"),
  },
  location: {
    title: text("inbox_location", "Location"),
    add: textUnlessEnglish("IL_addLocationTitle", "Add Location"),
    name: textUnlessEnglish("IL_locationName", "Location Name"),
  },
  action: {
    title: textUnlessEnglish("inbox_action", "Report Action"),
    add: textUnlessEnglish("lnkAddreportActions", "Add Report Action"),
    name: textUnlessEnglish("lblActionName", "Report Action Name"),
  },
  department: {
    title: text("dept_info", "Department"),
    add: text("default_addclass", "Add Department"),
    name: text("default_classname", "Department Name"),
  },
};
/**
 * The order of the keys in `lists` is the order of the tabs. The cast is needed because
 * Object.keys is typed as returning plain strings.
 */
const tabs = Object.keys(lists) as Kind[];

function columnsOf(kind: Kind, userTypes: { key: string; value: string }[]): Column<Entry>[] {
  const name: Column<Entry> = {
    header: lists[kind].name,
    // `value` gives the plain text of a column, while `cell` gives what is rendered in its place,
    // here the name with its inactive state.
    value: (row) => row.aliasName,
    cell: (row) => <EntryName entry={row} />,
  };
  if (kind === "action")
    return [
      name,
      {
        header: text("lists_isClosed", "Is Closed"),
        // A missing flag reads as No, like "N".
        value: (row) => (row.isClosed === "Y" ? text("default_btnyes", "Yes") : text("inbox_no", "No")),
      },
    ];
  if (kind !== "category") return [name];
  // Whole ids are compared, so "1" does not match "11". The result follows the order of userTypes:
  // with the types 1, 2 and 3, gradeIds "3,1" gives the names of 1 and 3. An id that userTypes
  // lacks is left out.
  const meantFor = ({ gradeIds = "" }: Entry) =>
    userTypes.filter(({ key }) => gradeIds.split(",").includes(key)).map(({ value }) => value);
  const userType: Column<Entry> = {
    header: text("default_grade", "User Type"),
    minWidth: 260,
    value: (row) => meantFor(row).join(","),
    // The hidden comma separates the badges for screen readers, which would otherwise run the
    // names together.
    cell: (row) => (
      <span className={classes.badges}>
        {meantFor(row).map((type) => (
          <StatusBadge key={type} tone="neutral">
            {type}
            <VisuallyHidden>,</VisuallyHidden>
          </StatusBadge>
        ))}
      </span>
    ),
  };
  return [
    name,
    {
      header: text("category_types", "Category Type"),
      // Anything but "Positive" reads as Negative, a missing type included.
      value: (row) =>
        row.categoryType === "Positive"
          ? text("labelCategoryTypePositive", "Positive")
          : text("labelCategoryTypeNegative", "Negative"),
    },
    userType,
  ];
}

function Administration() {
  const [selectedTab, setSelectedTab] = useState<Kind>("category");
  // The actions, dialogs and add handler belong to the selected list, so they change together with
  // the tab.
  const { entries, userTypes, actions, dialogs, add } = useListScreen(selectedTab, page);
  const { title, add: addLabel } = lists[selectedTab];
  // On the action tab this gives "adminPageAddReportAction".
  const event = `adminPageAdd${kinds[selectedTab].event}`;
  return (
    <ListPage title={title} add={{ label: addLabel, event, onClick: add }}>
      <Panel>
        <SharedListNote />
        <Tabs value={selectedTab} onChange={(tab) => setSelectedTab(tab as Kind)} className={classes.tabs}>
          <Tabs.List aria-label={text("administration_title", "Administration")}>
            {tabs.map((kind) => (
              <Tabs.Tab key={kind} value={kind} data-button-name={`adminPage${kinds[kind].event}`}>
                {lists[kind].title}
              </Tabs.Tab>
            ))}
          </Tabs.List>
          {tabs.map((kind) => (
            <Tabs.Panel key={kind} value={kind} pt="md">
              <DataGrid
                // A change of tab clears the search of the categories; the other grids keep theirs.
                key={kind === "category" ? selectedTab : kind}
                id={kinds[kind].grid}
                label={lists[kind].title}
                query={entries}
                rows={(rows) => (kind === selectedTab ? rows : [])}
                rowKey={(row) => row.id}
                columns={[...columnsOf(kind, userTypes), actions]}
                texts={{
                  ...labelledGridTexts(),
                  number: textUnlessEnglish("sequenceNumber", "Sequence Number"),
                }}
                pageSizes
                sortable={false}
                numbered
                search
              />
            </Tabs.Panel>
          ))}
        </Tabs>
      </Panel>
      {dialogs}
    </ListPage>
  );
}

openInnerPage(
  <Permitted>
    <Administration />
  </Permitted>,
  text("administration_title", "Administration"),
);
