/*
 * Edits the chat categories and gives access to the subjects and actions of each. The list fills
 * the form through onEdit, and a confirmed save or a cancel puts the blank record back, so the
 * form is then ready for a new category. The list also sets which category and kind are shown in
 * detail, and Terms then appears below with its own state. The import dialog has only an open flag
 * here.
 */
import { TextInput } from "@mantine/core";
import { useForm } from "@mantine/form";
import { useEffect, useState } from "react";
import { save } from "../../../common/request/save";
import { confirmation } from "../../../common/screen/dialogs";
import { contextAsTexts } from "../../../common/signed-in/user";
import { openInnerPage } from "../../../frame/inner-page";
import { namedByMenu } from "../../../frame/side-menu-entries";
import { focusField, openRecord, RecordForm } from "../../../parts/form/record-form";
import { ListPage, Panel } from "../../../parts/list-page";
import { chatRoot } from "../common";
import { CategoryList } from "./category-list";
import { ImportDialog } from "./import-dialog";
import { Terms } from "./terms";
import { type Kind, texts, useCategories } from "./words";

const blank = { id: 0, categoryName: "" };
/**
 * Refuses the literal text "null" as well as an empty name; returning null means that the field is
 * valid.
 */
const validateData = (name: string) => (["", "null"].includes(name) ? "Please enter risk type." : null);

/**
 * Id 0 marks a new category: it picks the "insert new category" wording and is sent as categoryId
 * "0". With id 7 the question says "update Category" and "7" is sent. The previous name travels
 * separately under loaded. The result of save decides whether the caller clears the form.
 */
function onSaveCategory({ id, categoryName }: typeof blank, before: typeof blank) {
  const verb = id ? "update Category" : "insert new category";
  const ask = confirmation(`Do you want to ${verb} ${categoryName} ?`, "Confirm");
  const loaded = { categoryName: before.categoryName };
  const body = { categoryId: String(id), ...contextAsTexts(), categoryName, loaded };
  return save(chatRoot, "saveOrUpdateCategory", body, { ask, texts });
}

function SubjectActions() {
  const list = useCategories();
  const form = useForm({ initialValues: blank, validate: { categoryName: validateData } });
  const [listed, setListed] = useState<{ id: number; kind: Kind }>();
  const [isImporting, setImporting] = useState(false);
  // Looked up in the current list instead of being kept in state, so a reloaded list brings a
  // changed name into Terms, and a category no longer in the list takes Terms off the page.
  const category = list.data?.categories.find(({ id }) => id === listed?.id);
  // Copies just the two form fields out of a list row, so that other row properties do not enter
  // the form. The add button uses the same path with the blank record.
  const onEdit = ({ id, categoryName }: typeof blank) => {
    openRecord(form, { id, categoryName });
    focusField("categoryName");
  };
  // Runs after rendering, when the panel that Terms draws can be found by its id. Each click
  // stores a new object, so choosing the same category and kind again scrolls to it again.
  useEffect(() => {
    if (listed) document.getElementById("divSubjectActionGridData")?.scrollIntoView({ block: "nearest" });
  }, [listed]);
  return (
    <ListPage
      {...namedByMenu("Subjects and Actions")}
      add={{ label: "Add New Category", onClick: () => onEdit(blank) }}
      split
    >
      <Panel id="divGridData" title="Category List">
        <CategoryList
          list={list}
          onEdit={onEdit}
          current={form.values.id}
          onShowTerms={({ id }, kind) => setListed({ id, kind })}
          onImport={() => setImporting(true)}
        />
        <ImportDialog opened={isImporting} onClose={() => setImporting(false)} />
      </Panel>
      <Panel title="Category Details">
        <RecordForm
          form={form}
          onSave={async (values, before) => (await onSaveCategory(values, before)) && openRecord(form, blank)}
          onCancel={() => openRecord(form, blank)}
          faultInDialog
        >
          <TextInput id="categoryName" label="Type Name" required {...form.getInputProps("categoryName")} />
        </RecordForm>
      </Panel>
      {listed && category && (
        <Terms key={`${listed.kind} ${listed.id}`} category={category} kind={listed.kind} />
      )}
    </ListPage>
  );
}

openInnerPage(<SubjectActions />, "Orvix - Subject Action");
