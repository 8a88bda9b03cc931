/*
 * Shows the form that adds or edits an entry of a lookup list, and turns its values into the draft
 * that saveEntry sends. initialValues fills the form from the entry and its labels, and labelRows
 * supplies a row for each language, which the text boxes and draftOf use in the same order. On
 * saving, store passes the values through draftOf and closes the form if saveEntry gives a truthy
 * result. An edit on the main page puts one name into all languages, while the other pages show a
 * box per language and keep the base name fixed.
 */
import { Input, NativeSelect, Textarea, TextInput } from "@mantine/core";
import { type UseFormReturnType, useForm } from "@mantine/form";
import { isStakeholder, requestContext } from "../../common/signed-in/user";
import { text } from "../../common/texts/labels";
import { MultiSelect } from "../../parts/form/multi-select";
import { keyedOptions } from "../../parts/form/options";
import { Fields, RecordForm } from "../../parts/form/record-form";
import {
  encoded,
  englishText,
  keptLanguages,
  labelRows,
  ownLabels,
  renamedLabels,
  typedLabels,
} from "./client-label";
import { type Entry, type Kind, kinds, type Label, type Page } from "./kinds";
import classes from "./lookup-lists.module.css";
import { showError } from "./messages";
import { type Details, type Draft, saveEntry } from "./requests";
import { textsOf } from "./texts";

export interface FormProps extends Partial<Details> {
  kind: Kind;
  page: Page;
  languages: Pick<Label, "languageId" | "languageName">[];
  userTypes: { key: string; value: string }[];
  /** Missing for a new entry. */
  entry?: Entry;
  /** The type that a new category starts with, and who remembers the choice. */
  lastType?: Draft["categoryType"];
  /**
   * Called when any field changes, not just the type, so it may get the same type many times.
   */
  onType?(type: Draft["categoryType"]): void;
  onClose(): void;
}

interface Values extends Required<Pick<Draft, "categoryType" | "isClosed">> {
  name: string;
  userTypes: string[];
  /** By language id. */
  texts: Record<number, string>;
}

/**
 * On the main page a stakeholder gets no choice of type: a new category starts as Positive, and
 * the select is not shown.
 */
const isOnlyPositive = (page: Page) => Boolean(page.isMain) && isStakeholder();

function initialValues({ page, entry, labels = [], lastType = "Negative" }: FormProps): Values {
  // User types, category type and closed flag are read from the first label alone. Without labels,
  // a new entry takes the defaults: no user types, "N" for closed, and the last type chosen, or
  // Negative where there is none.
  const [first] = labels;
  return {
    name: (page.isMain ? entry?.aliasName : entry?.name) ?? "",
    userTypes: first?.gradeIds ? first.gradeIds.split(",") : [],
    categoryType: first?.categoryType ?? (!entry && isOnlyPositive(page) ? "Positive" : lastType),
    isClosed: first?.isClosed ?? "N",
    texts: Object.fromEntries(labels.map(({ languageId, name }) => [languageId, name])),
  };
}

function ownFields({ userTypes }: FormProps, { categoryType, isClosed, ...values }: Values) {
  // The ids follow the order of the known user types, not the order of choosing: with 1, 2 and 3
  // known, choosing 3 and then 1 gives "1,3". A chosen id that is not known is dropped.
  const gradeIds = userTypes.flatMap(({ key }) => (values.userTypes.includes(key) ? key : [])).join(",");
  return { gradeIds, categoryType, isClosed };
}

/** The labels with the name that the form shows, which comes from the list: a colleague may have renamed the entry since. */
function labelsAsShown(rows: Label[], { page, entry }: FormProps) {
  // A row with an empty name does not count, so that the search can fall back to English.
  const labelIn = (language: number) => rows.find(({ languageId, name }) => languageId === language && name);
  // The reader's language comes first, then English, which has id 1. If neither has a name,
  // `shown` is undefined and no row is changed.
  const shown = labelIn(Number(requestContext().languageId)) ?? labelIn(1);
  return rows.map((row) => (page.isMain && entry && row === shown ? { ...row, name: entry.aliasName } : row));
}

function draftOf(props: FormProps, rows: Label[], values: Values): Draft {
  const { page, entry, pastReports = 0, openedAsPraise = 0 } = props;
  const { name } = values;
  // Blank texts are filled in here. For a new entry each language gets at least the name; in an
  // edit, a language that had no text before stays empty.
  const typed = typedLabels(rows, values.texts, name, !entry);
  // The main page compares its one name, and the others compare row by row, which relies on
  // typedLabels keeping the order of the rows. Emptying a translation counts as a change too if
  // the English text that replaces it is different.
  const isRenamed = page.isMain
    ? name.trim() !== entry?.aliasName
    : typed.some((row, i) => row.name !== rows[i]?.name);
  // A new entry sends 0, as does an edit that leaves the names alone.
  const renamedReports = entry && isRenamed ? pastReports : 0;
  // A department may be saved before its labels have come.
  const loaded = props.labels && {
    ...ownFields(props, initialValues(props)),
    clientLabel: ownLabels(labelsAsShown(rows, props)),
  };
  // With openedAsPraise at 3, a draft of type Positive sends 3 and one of type Negative sends 0.
  const openedReports = values.categoryType === "Positive" ? openedAsPraise : 0;
  const own = { id: entry?.id ?? 0, ...ownFields(props, values), loaded, renamedReports, openedReports };
  // The base name goes back unencoded and unchanged, because a rename on the main page touches
  // only the labels.
  if (entry && page.isMain)
    return {
      ...own,
      text: entry.name,
      // A name that is set back is sent as it was loaded: an earlier save may have changed it, though its answer was lost.
      clientLabel: isRenamed ? renamedLabels(rows, name) : (loaded?.clientLabel ?? ""),
    };
  // Reached by each new entry, and by edits on the pages with a text per language. Rows without a
  // name are left out of the string, so that no empty label is sent for them.
  return {
    ...own,
    text: encoded(name),
    clientLabel: ownLabels(typed.filter((row) => row.name)),
    keptLanguages: keptLanguages(rows, typed, Number(requestContext().languageId)),
  };
}

/** Adds an entry to any of the four lists, or edits one. */
export function EntryForm(props: FormProps) {
  const { kind, page, entry, onClose } = props;
  const texts = textsOf(kind, page);
  // Until the labels have come, each language gets an empty row with id 0, so the boxes can be
  // shown at once.
  const rows = labelRows(props.labels ?? [], props.languages);
  const form = useForm({
    initialValues: initialValues(props),
    onValuesChange: ({ categoryType }) => props.onType?.(categoryType),
    validate: {
      name: (name) => (name.trim() ? null : texts.nameRequired),
      // The other kinds have no field for user types, so requiring a choice there would block
      // saving with a message that nobody could act on.
      userTypes: (chosen) =>
        kind === "category" && chosen.length === 0
          ? text("userGradeSelection", "Please select user Type.")
          : null,
    },
  });
  // A falsy result skips onClose, so the typed values stay in the form for another try.
  const store = async (values: Values) =>
    (await saveEntry(kind, page, draftOf(props, rows, values))) && onClose();
  return (
    <RecordForm
      form={form}
      onSave={store}
      onCancel={onClose}
      faultInDialog={showError}
      saveLabel={texts.save}
      cancelLabel={texts.cancel}
    >
      <NameField {...props} form={form} />
      {(kind === "category" || kind === "action") && (
        <div className={classes.ownFields}>
          <OwnFields {...props} form={form} />
        </div>
      )}
      {!page.isMain && (
        <div className={classes.languages}>
          <Fields columns>
            {rows.map(({ languageId, languageName }, i) => (
              <Textarea
                key={languageId}
                {...(entry ? { id: `txtMessage${i}` } : { name: kinds[kind].rowName + i })}
                label={languageName}
                placeholder={englishText(rows, form.values.texts, form.values.name)}
                maxLength={500}
                autosize
                {...form.getInputProps(`texts.${languageId}`)}
                value={form.values.texts[languageId] ?? ""}
              />
            ))}
          </Fields>
        </div>
      )}
    </RecordForm>
  );
}

type FieldProps = FormProps & { form: UseFormReturnType<Values> };

function NameField({ kind, page, entry, form }: FieldProps) {
  const texts = textsOf(kind, page);
  // Outside the main page the base name of an existing entry is plain text, and what can change is
  // the text per language below it.
  if (entry && !page.isMain)
    return (
      <Input.Wrapper label={`${texts.editName}:`} labelElement="div">
        <p className={classes.fixedName}>{entry.name}</p>
      </Input.Wrapper>
    );
  return (
    <TextInput
      data-autofocus
      required
      label={entry ? texts.editName : texts.addName}
      description={
        entry && text("lists_renamesAll", "A new name replaces the translations in all languages.")
      }
      placeholder={texts.placeholder}
      maxLength={entry || !page.isMain ? 50 : undefined}
      {...form.getInputProps("name")}
    />
  );
}

/**
 * Rendered for categories and actions only, so whatever is not an action here is a category.
 */
function OwnFields({ kind, page, entry, userTypes, form }: FieldProps) {
  const texts = textsOf(kind, page);
  if (kind === "action") {
    const flags = [
      { value: "N", label: text("inbox_no", "No") },
      { value: "Y", label: text("default_btnyes", "Yes") },
    ];
    return (
      <NativeSelect
        label={text("lists_isClosed", "Is Closed")}
        data={flags}
        {...form.getInputProps("isClosed")}
      />
    );
  }
  const types = [
    { value: "Negative", label: text("labelCategoryTypeNegative", "Negative") },
    { value: "Positive", label: text("labelCategoryTypePositive", "Positive") },
  ];
  // Where the type select is left out, the type still sits in the form's values and is sent with
  // the draft, so an existing Negative category stays Negative.
  return (
    <>
      <MultiSelect
        required
        label={text("default_grade", "User Type")}
        placeholder={form.values.userTypes.length > 0 ? undefined : text("default_selectcombo", "Select")}
        data={keyedOptions(userTypes)}
        {...form.getInputProps("userTypes")}
      />
      {!isOnlyPositive(page) && (
        <NativeSelect
          label={entry ? texts.editType : texts.addType}
          data={types}
          {...form.getInputProps("categoryType")}
        />
      )}
    </>
  );
}
