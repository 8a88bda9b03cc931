/*
 * Draws the fields of a report: its type, anonymity, category, location and details. The fields
 * keep no values of their own: they read them from the `Report` they are given and write back
 * through its setters and `change`. Type and category hang together, because the category list
 * shows only entries of the chosen type.
 */
import { Checkbox, NativeSelect } from "@mantine/core";
import { IconEye, IconShieldLock } from "@tabler/icons-react";
import { useEffect, useRef } from "react";
import { maxLength } from "../../../../contract/limits";
import { track } from "../../../common/analytics";
import { text, textUnlessEnglish } from "../../../common/texts/labels";
import { LongText } from "../../../parts/form/long-text";
import { labelOf, none, toOptions, withPlaceholder } from "../../../parts/form/options";
import { NotLoaded } from "../../../parts/not-loaded";
import { longerAsDocument } from "../attachment/attachment-field";
import { anonymousNote, type CategoryType, type ReportKind } from "./report-kinds";
import type { Report } from "./use-report";

/**
 * Captions and hints are functions so that the labels are looked up at each drawing, not once when
 * the module loads.
 */
const types = [
  {
    value: "Positive",
    caption: () => text("labelCategoryTypePositive", "Positive"),
    hint: () => text("positiveCategory", "Positive Category"),
    event: "incidentPagePositiveRadioButton",
  },
  {
    value: "Negative",
    caption: () => text("labelCategoryTypeNegative", "Negative"),
    hint: () => text("negativeCategory", "Negative Category"),
    event: "incidentPageNegativeRadioButton",
  },
];

export function TypeChoice({ type, setType, change }: Report) {
  return (
    <div className="type-choice" role="radiogroup" aria-label={text("categoryType", "Category Type")}>
      {types.map(({ value, caption, hint, event }) => (
        <label key={value} title={hint()}>
          <input
            type="radio"
            name="categoryType"
            value={value}
            checked={type === value}
            data-button-name={event}
            onChange={() => {
              // The chosen category belongs to the type being left and would be missing from the
              // new list, so the choice is emptied along with the switch.
              change({ categoryId: none });
              setType(value as CategoryType);
            }}
          />
          <span>{caption()}</span>
        </label>
      ))}
    </div>
  );
}

/** The choice that matters most to somebody who is afraid, with what it means. */
export function AnonymityChoice({ isAnonymous, setAnonymous }: Report) {
  // Sign, note and `data-open` all follow the one flag, so they change together with the box.
  const Sign = isAnonymous ? IconShieldLock : IconEye;
  return (
    <div className="anonymity" data-open={isAnonymous ? undefined : ""}>
      <Checkbox
        id="chkAnonymusValue"
        size="md"
        label={text("default_postasanonymous", "Report Anonymously")}
        checked={isAnonymous}
        onChange={({ currentTarget: { checked } }) => {
          // Enter on the box is turned into a click, which comes through here as well, so both
          // ways are tracked and stored alike.
          track(checked ? "incidentPageAnonCheckboxChecked" : "incidentPageAnonCheckboxUnChecked");
          setAnonymous(checked);
        }}
        onKeyDown={(event) => event.key === "Enter" && event.currentTarget.click()}
        aria-describedby="anonymityNote"
      />
      <p id="anonymityNote" aria-live="polite">
        <Sign size={20} stroke={1.7} aria-hidden="true" />
        {isAnonymous
          ? anonymousNote()
          : textUnlessEnglish("identityVisibleToResponder", "Your identity is visible to responder.")}
      </p>
    </div>
  );
}

interface ListProps {
  id: string;
  label: string;
  placeholder: string;
  value: string;
  /**
   * Undefined while there is no answer. The select then has no options at all, not even the
   * placeholder.
   */
  entries: { id: number; name: string }[] | undefined;
  onChoose(value: string): void;
  event: string;
}

function List({ id, label, placeholder, value, entries, onChoose, event }: ListProps) {
  // A value without an option is shown as `none`: with "5" in the form and only 1 and 2 on offer,
  // the placeholder appears. This alters the display only; the form keeps its value until somebody
  // chooses.
  const options = toOptions(entries, ({ id, name }) => [id, name]);
  return (
    <NativeSelect
      id={id}
      label={label}
      required
      size="md"
      data-button-name={event}
      value={labelOf(options, value) === undefined ? none : value}
      data={entries ? withPlaceholder(placeholder, options) : []}
      onChange={(change) => onChoose(change.currentTarget.value)}
    />
  );
}

export function Lists({ report }: { report: Report }) {
  const { form, change, type, categories, locations } = report;
  // One list that has finished without an answer is enough for the message. A list still loading
  // does not count, nor does an empty one, since an empty array is an answer.
  const isMissing = [categories, locations].some(({ answer, isLoading }) => !answer && !isLoading);
  return (
    <>
      <div className="report-lists">
        <List
          id="selCategory"
          label={text("default_category", "Category")}
          placeholder={text("default_voxtrel_selectcategory", "Select category")}
          value={form.categoryId}
          entries={categories.answer?.filter((category) => category.categoryType === type)}
          onChoose={(categoryId) => change({ categoryId })}
          event="incidentPageCategoryDropdown"
        />
        <List
          id="selIncidentLocationId"
          label={text("inbox_location", "Location")}
          placeholder={text("default_voxtrel_selectlocation", "Select location")}
          value={form.locationId}
          entries={locations.answer}
          onChoose={(locationId) => change({ locationId })}
          event="incidentPageLocationDropdown"
        />
      </div>
      {isMissing && <NotLoaded />}
    </>
  );
}

/**
 * The kind decides on the required mark, the placeholder and the height; the text itself lives in
 * the form of the report.
 */
export function Details({ kind, report }: { kind: ReportKind; report: Report }) {
  const { form, change } = report;
  const box = useRef<HTMLTextAreaElement>(null);
  // Puts the cursor here once, when the field first appears, without scrolling past the fields
  // above it.
  useEffect(() => box.current?.focus({ preventScroll: true }), []);
  return (
    <LongText
      ref={box}
      id="commentText"
      maxLength={maxLength.writing}
      otherwise={longerAsDocument()}
      label={text("default_details", "Details")}
      required={kind.marksDetails}
      placeholder={kind.detailsPlaceholder()}
      rows={kind.detailsRows}
      size="md"
      value={form.details}
      onChange={(event) => change({ details: event.currentTarget.value })}
    />
  );
}
