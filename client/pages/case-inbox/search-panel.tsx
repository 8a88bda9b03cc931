/*
 * Collects the criteria of an advanced search and hands them to onSearch. The fields share one
 * criteria object: field binds an input to its key, and complaint gives the error of the two that
 * are checked. Submitting checks first, then converts the dates and builds the search with
 * advancedSearch. Categories and locations are loaded by project, and their drop-downs hold just
 * the head entry until then.
 */
import { Button, NativeSelect, TextInput } from "@mantine/core";
import { type FormEvent, useCallback, useState } from "react";
import { isPersonName } from "../../../contract/contact-rules";
import { useAnswer } from "../../common/request/attempts";
import { type LabelKey, text } from "../../common/texts/labels";
import type { Option } from "../../parts/form/options";
import { loadSearchLists } from "./choices";
import { useKind } from "./inbox-kind";
import { ALL, advancedSearch, type Criteria, type Search } from "./worklist";

/**
 * Narrows nothing down. The object is shared by every panel that starts from it, so it must be
 * copied, as field does, and not changed in place.
 */
const noCriteria: Criteria = {
  reporterName: "",
  categoryId: ALL,
  incidentLocationId: ALL,
  words: "",
  fromDate: "",
  toDate: "",
};

/**
 * These go on the labels, not on the inputs. The type demands an entry for each criterion, so a
 * new one cannot be left without an id.
 */
const captionIds: Record<keyof Criteria, string> = {
  reporterName: "lblSearchReporter",
  categoryId: "lblSearchCategory",
  incidentLocationId: "lblSearchLocation",
  words: "lblSearchComment",
  fromDate: "lblSearchDate",
  toDate: "lblSearchToword",
};

/**
 * Both let an empty field through, since a criterion may be left out. For the words, "bus 12"
 * passes, but "bus-stop" does not, and neither does a tab.
 */
const accepts = {
  reporterName: (name: string) => name.trim() === "" || isPersonName(name),
  /** Letters and figures of every script. */
  words: (words: string) => /^[\p{L}\p{M}\p{N} ]*$/u.test(words),
};

/** The service takes MM/DD/YYYY, the browser's date field gives YYYY-MM-DD. */
const asAsked = (date: string) => date.replace(/^(\d+)-(\d+)-(\d+)$/, "$2/$3/$1");

/**
 * Puts the entry for ALL above the loaded ones; while those are still undefined it stands alone.
 */
const choices = (head: string, entries: Option[] = []) => [
  { value: ALL, label: `-- ${head} --` },
  ...entries,
];

interface Props {
  projectId: string;
  /** The search in force. */
  search?: Search;
  onSearch(search: Search): void;
  onClose(): void;
}

export function SearchPanel({ projectId, search, onSearch, onClose }: Props) {
  // The callback changes only with the project, so useAnswer gets the same function while the user
  // types.
  const { answer: lists } = useAnswer(useCallback(() => loadSearchLists(projectId), [projectId]));
  const { reporterFieldId, labels, keepsSearchLists } = useKind();
  // Worked out once, when the panel is mounted: a later change of search does not reach the
  // fields. Where the kind of inbox keeps its lists, category and location return from an advanced
  // search in force, while name, words and dates start empty in either case.
  const [criteria, setCriteria] = useState(() => {
    if (!keepsSearchLists || search?.kind !== "advance") return noCriteria;
    const { categoryId, incidentLocationId } = search.criteria;
    return { ...noCriteria, categoryId, incidentLocationId };
  });
  // Errors wait for the first attempt to search. From then on they follow the typing and go as
  // soon as the value is accepted.
  const [isChecked, setChecked] = useState(false);

  // Without preventDefault the browser would submit the form itself and load the page anew.
  const submit = (event: FormEvent) => {
    event.preventDefault();
    setChecked(true);
    const { reporterName, words, fromDate, toDate } = criteria;
    if (!accepts.reporterName(reporterName) || !accepts.words(words)) return;
    // Only the copy that goes out has its dates converted; the state keeps the browser's format,
    // which the date fields need to show their value. An empty date does not match the pattern in
    // asAsked and stays empty.
    onSearch(advancedSearch({ ...criteria, fromDate: asAsked(fromDate), toDate: asAsked(toDate) }));
  };
  // Spread into an input to tie it to one criterion. The name picks the value, the caption id and
  // the key that is written, so all three stay in step.
  const field = (id: string, name: keyof Criteria, ...label: [LabelKey, string]) => ({
    id,
    label: text(...label),
    labelProps: { id: captionIds[name] },
    value: criteria[name],
    onChange: (event: { currentTarget: { value: string } }) =>
      setCriteria({ ...criteria, [name]: event.currentTarget.value }),
  });
  // Uses the same checks as submit, so what holds a search back is also what shows a message.
  const complaint = (name: "reporterName" | "words", ...message: [LabelKey, string]) =>
    isChecked && !accepts[name](criteria[name]) && text(...message);

  return (
    <form id="advanceSearch" className="search-panel" onSubmit={submit}>
      <TextInput
        {...field(reporterFieldId, "reporterName", "inbox_reporter", "Speaker")}
        error={complaint("reporterName", "inbox_searchreporternameerror", "Please enter valid reporter name")}
        errorProps={{ className: "searchreportto-error" }}
        data-autofocus
      />
      <TextInput
        {...field("txtVoxtrelComment", "words", "inbox_searchhasword", "Has The Words")}
        error={complaint("words", "inbox_searchcommenttexterror", "Please enter valid comment value")}
        errorProps={{ className: "searchcomment-error" }}
      />
      <NativeSelect
        {...field("selCategory", "categoryId", "inbox_category", "Category")}
        data={choices(text("voxtrel_selectcategory", "Select category"), lists?.categories)}
      />
      <NativeSelect
        {...field("selIncidentLocationId", "incidentLocationId", "inbox_location", "Location")}
        data={choices(text("voxtrel_selectlocation", "Select location"), lists?.locations)}
      />
      <TextInput type="date" {...field("fromDate", "fromDate", ...labels.fromDate)} />
      <TextInput type="date" {...field("toDate", "toDate", ...labels.toDate)} />
      <Button variant="default" data-button-name="inboxPageSearchDropdownClosed" onClick={onClose}>
        {text("default_close", "Close")}
      </Button>
      <Button type="submit" data-button-name="inboxPageSearch">
        {text("inbox_searchtitle", "Search")}
      </Button>
    </form>
  );
}
