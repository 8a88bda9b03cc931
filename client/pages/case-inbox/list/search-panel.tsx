/*
 * Collects the criteria of an advanced search, checks the two free texts and hands a finished
 * Search to onSearch. Categories and locations are loaded for the current project and fill the two
 * select boxes. All fields share one criteria object, which field() binds to the inputs. Errors
 * appear only once the form has been submitted.
 */
import { Button, NativeSelect, TextInput } from "@mantine/core";
import { type FormEvent, useState } from "react";
import { isPersonName } from "../../../../contract/contact-rules";
import { foldWords } from "../../../../contract/fold-words";
import { maxLength } from "../../../../contract/limits";
import { useService } from "../../../common/request/use-service";
import { shownDay } from "../../../common/texts/days";
import { type LabelKey, text } from "../../../common/texts/labels";
import { labelOf, type Option, toOptions, withPlaceholder } from "../../../parts/form/options";
import { QueryError } from "../../../parts/not-loaded";
import { useKind } from "../inbox-kind";
import { ALL, advancedSearch, type Criteria, requestFields, type Search } from "./worklist";

/**
 * The untouched form: texts and dates are empty strings, while the two select boxes use ALL for no
 * restriction.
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
 * The Record type makes the compiler demand a caption id for any criterion added to Criteria.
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
 * Both tests let an empty field pass, because no criterion is required. For the words, whitespace
 * is removed after folding and before the test, so several words may be entered. \p{M} admits
 * combining marks, without which vowel signs in scripts such as Devanagari would be refused.
 */
const accepts = {
  reporterName: (name: string) => name.trim() === "" || isPersonName(name),
  /** Letters and figures of every script, with what stands within words: "don't", "break-in", "3.5". */
  words: (words: string) => /^[\p{L}\p{M}\p{N}'.,/-]*$/u.test(foldWords(words).replace(/\s/g, "")),
};

/**
 * Entries are undefined until the answer has come, and the select boxes are drawn in the meantime
 * as well.
 */
const optionsOf = (entries: { id: number; name: string }[] | undefined) =>
  toOptions(entries, ({ id, name }) => [id, name]);
const choices = (head: string, options: Option[]) => withPlaceholder(`-- ${head} --`, options);

interface Props {
  projectId: string;
  /** The search in force. */
  search?: Search;
  onSearch(search: Search): void;
  onClose(): void;
}

export function SearchPanel({ projectId, search, onSearch, onClose }: Props) {
  const context = requestFields({ projectId });
  const categories = useService("restVoxtrelWsUrl", "loadSearchCategoriesList", context);
  const locations = useService("restVoxtrelWsUrl", "loadSearchIncidentLocationList", context);
  const categoryOptions = optionsOf(categories.data?.categoryList);
  const locationOptions = optionsOf(locations.data?.incidentLocations);
  const { reporterFieldId, labels, remembersSearchLists } = useKind();
  // The initializer runs on the first render only, so a later change of search does not overwrite
  // what is being filled in. Where the kind remembers its lists, category and location come back
  // from the last advanced search; names, words and dates start empty.
  const [criteria, setCriteria] = useState(() => {
    if (!remembersSearchLists || search?.kind !== "advance") return noCriteria;
    const { categoryId, incidentLocationId } = search.criteria;
    return { ...noCriteria, categoryId, incidentLocationId };
  });
  // Holds complaints back until the first attempt to submit. From then on they follow the typing,
  // so an error vanishes as soon as its text is acceptable.
  const [isChecked, setChecked] = useState(false);

  const submit = (event: FormEvent) => {
    event.preventDefault();
    setChecked(true);
    // Stops before onSearch, which leaves the panel open with the complaints now visible.
    if (!accepts.reporterName(criteria.reporterName) || !accepts.words(criteria.words)) return;
    const { reporterName, words, categoryId, incidentLocationId, fromDate, toDate } = criteria;
    // A readable summary of the search, which SearchHint later shows above the list. Blank parts
    // are filtered out before joining: the name " Ann " and the word "bus" begin it as "Ann, bus".
    // Trimming affects this summary only; the criteria are passed on as typed.
    const asked = [
      reporterName.trim(),
      words.trim(),
      labelOf(categoryOptions, categoryId),
      labelOf(locationOptions, incidentLocationId),
      (fromDate || toDate) && [fromDate, toDate].map((day) => shownDay(day, "YYYY-MM-DD")).join(" – "),
    ];
    onSearch(advancedSearch(criteria, asked.filter(Boolean).join(", ")));
  };
  // Gives the props that tie one input to one criterion, to be spread into it. The name serves as
  // the key for the caption id, the value and the update.
  const field = (id: string, name: keyof Criteria, ...label: [LabelKey, string]) => ({
    id,
    label: text(...label),
    labelProps: { id: captionIds[name] },
    value: criteria[name],
    // Copies the other criteria, since setCriteria replaces the whole object.
    onChange: (event: { currentTarget: { value: string } }) =>
      setCriteria({ ...criteria, [name]: event.currentTarget.value }),
  });
  // Yields false when there is nothing to complain about, and the input then shows no error.
  const complaint = (name: "reporterName" | "words", ...message: [LabelKey, string]) =>
    isChecked && !accepts[name](criteria[name]) && text(...message);

  // The form stays usable when a list fails to load, with the error above it. data-autofocus tells
  // the focus trap of the surrounding popover where to start.
  return (
    <>
      <QueryError of={[categories, locations]} />
      <form id="advanceSearch" className="search-panel" onSubmit={submit}>
        <TextInput
          {...field(reporterFieldId, "reporterName", "inbox_reporter", "Speaker")}
          maxLength={maxLength.search}
          error={complaint(
            "reporterName",
            "inbox_searchreporternameerror",
            "Please enter valid reporter name",
          )}
          errorProps={{ className: "searchreportto-error" }}
          data-autofocus
        />
        <TextInput
          {...field("txtVoxtrelComment", "words", "inbox_searchhasword", "Has The Words")}
          maxLength={maxLength.search}
          error={complaint("words", "inbox_searchcommenttexterror", "Please enter valid comment value")}
          errorProps={{ className: "searchcomment-error" }}
        />
        <NativeSelect
          {...field("selCategory", "categoryId", "inbox_category", "Category")}
          data={choices(text("voxtrel_selectcategory", "Select category"), categoryOptions)}
        />
        <NativeSelect
          {...field("selIncidentLocationId", "incidentLocationId", "inbox_location", "Location")}
          data={choices(text("voxtrel_selectlocation", "Select location"), locationOptions)}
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
    </>
  );
}
