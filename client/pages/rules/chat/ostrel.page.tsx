/*
 * Shows the rule chat vocabulary read-only: a category picker and, below it, one grid of subjects
 * and one of actions for the chosen category. RuleChat asks for the categories, and Loaded hands
 * the answer to Vocabulary, which settles on one category and passes its id to two Words grids.
 * Each grid runs its own terms query, so a new choice in the picker changes both queries. Editing
 * happens on another page, reached by the link at the top.
 */
import { Button, NativeSelect } from "@mantine/core";
import { useState } from "react";
import { session } from "../../../common/stores";
import { openInnerPage } from "../../../frame/inner-page";
import { namedByMenu } from "../../../frame/side-menu-entries";
import { option } from "../../../parts/form/options";
import { Fields } from "../../../parts/form/record-form";
import { DataGrid, StatusBadge } from "../../../parts/grid";
import { ListPage, Panel } from "../../../parts/list-page";
import { Loaded } from "../../../parts/loaded";
import { isActive } from "../common";
import { type Category, gridTexts, type Kind, useCategories, useTerms } from "./words";

/**
 * The kind serves three ends: "Subject" becomes the title "Subjects", heads the name column, and
 * tells useTerms which terms to ask for.
 */
const Words = ({ categoryId, kind }: { categoryId: number; kind: Kind }) => (
  <Panel title={`${kind}s`}>
    <DataGrid
      label={`${kind}s`}
      query={useTerms(categoryId, kind)}
      rows={(answer) => answer.subjectActions}
      texts={gridTexts}
      columns={[
        { header: kind, value: (term) => term.subjectActionName, minWidth: 100 },
        { header: "Synonyms", value: (term) => term.synonyms.join(", ") },
        {
          header: "Status",
          narrow: true,
          cell: (term) =>
            isActive(term) ? (
              <StatusBadge tone="good">Active</StatusBadge>
            ) : (
              <StatusBadge tone="neutral">Inactive</StatusBadge>
            ),
        },
      ]}
    />
  </Panel>
);

function Vocabulary({ categories }: { categories: Category[] }) {
  // The session supplies only the starting choice. Later picks stay in this component's state and
  // are not written back to the session here.
  const [chosenId, setChosenId] = useState(session.get("sessionCategoryId"));
  // Ids arrive as numbers while the session and the select deal in text, hence String(id). An
  // unset or unknown id falls back to the first category: with ids 3 and 5, a stored "9" shows 3.
  // An empty list leaves category undefined, which the next line catches.
  const category = categories.find(({ id }) => String(id) === chosenId) ?? categories[0];
  if (!category) return <Panel>{gridTexts.empty}</Panel>;
  return (
    <>
      <Fields columns>
        <NativeSelect
          label="Category"
          data={categories.map(({ id, categoryName }) => option(id, categoryName))}
          value={category.id}
          onChange={(event) => setChosenId(event.currentTarget.value)}
        />
      </Fields>
      <Words categoryId={category.id} kind="Subject" />
      <Words categoryId={category.id} kind="Action" />
    </>
  );
}

const RuleChat = () => (
  <ListPage
    {...namedByMenu("Rule Chat Editor")}
    actions={
      <Button component="a" href="subject-action" variant="default">
        Edit subjects and actions
      </Button>
    }
  >
    <Loaded query={useCategories()}>{({ categories }) => <Vocabulary categories={categories} />}</Loaded>
  </ListPage>
);

openInnerPage(<RuleChat />, "Orvix - Rule Chat");
