/*
 * Shows the reported concern: a list of facts, the attachment and the text. The facts come from
 * the worklist row and are there at once, while the text switches from the row's to the
 * conversation's when that arrives. Choosing a language only calls `setLanguage`; the translated
 * text then comes back through `conversation`, with `translatedTo` naming its language.
 */
import { NativeSelect } from "@mantine/core";
import { IconLanguage } from "@tabler/icons-react";
import { isStakeholder } from "../../../common/signed-in/user";
import { text, textUnlessEnglish } from "../../../common/texts/labels";
import { translationChoices } from "../../../common/texts/translation";
import { Attachment } from "../../../parts/attachment-view";
import type { CaseData } from "../document/case-layout";
import { useKind } from "../inbox-kind";
import type { Entry } from "./case-requests";

interface Props {
  row: CaseData["concern"];
  /**
   * Undefined until it is loaded, or when loading failed; the row's own text stands in for it.
   */
  conversation?: Entry[];
  /** In which the manager reads it; "" for the original. */
  language: string;
  setLanguage(language: string): void;
  /**
   * Undefined while the original is shown, so the paragraph then has no `lang` of its own and
   * takes that of the page.
   */
  translatedTo?: string;
}

/**
 * A fact whose value is undefined is left out together with its heading. The name doubles as the
 * React key, so two facts must not share one. An empty `escalatedOn` is turned into undefined for
 * this reason, as it would otherwise leave a heading with nothing under it.
 */
function factsOf(row: CaseData["concern"]) {
  // Stakeholders do not see the category type: undefined here drops the fact below.
  const type = isStakeholder() ? undefined : row.categoryType;
  // Everything but "Positive" takes the negative key, also a missing type, which does no harm
  // because the value is then undefined and the key goes unused.
  const typeKey = type === "Positive" ? "positiveCategory" : "negativeCategory";
  return [
    { name: text("inbox_reporter", "Speaker"), value: row.studentFullName, id: "displayFullName" },
    { name: text("inbox_category", "Category"), value: row.categoryName, id: "displayCategoryName" },
    {
      name: text("inbox_category_type", "CATEGORY TYPE"),
      value: type && textUnlessEnglish(typeKey, type),
      type,
    },
    { name: text("inbox_date", "DATE"), value: row.actualCreatedDate, id: "displayLastContactDate" },
    {
      name: text("inbox_location", "Location"),
      value: row.incidentLocationName,
      id: "displayIncidentLocation",
    },
    { name: text("default_ClientRealName", "Company Name"), value: row.projectName },
    { name: text("inbox_escalated", "Escalated"), value: row.escalatedOn || undefined },
  ];
}

/** What was reported, from the row at once; its text then comes from the conversation. */
export function Report({ row, conversation, language, setLanguage, translatedTo }: Props) {
  const { translates } = useKind();
  // The entry with id 0 is the report itself. `Number` lets both 0 and "0" match. Because of the
  // `??` further down, an entry with an empty text still wins over the row's text; only a missing
  // one falls back.
  const report = conversation?.find((entry) => Number(entry.id) === 0);

  return (
    <section className="report">
      <dl>
        {factsOf(row).map(
          ({ name, value, type, id }) =>
            value !== undefined && (
              <div key={name}>
                <dt>{name}</dt>
                <dd id={id} data-type={type}>
                  {value}
                </dd>
              </div>
            ),
        )}
        <div className="report-attachment">
          <dt>{text("inbox_imagevideo", "IMAGE/PDF")}</dt>
          <dd>
            {row.incidentImageName ? (
              <Attachment
                id="displayVoxtrelImage"
                sent={row.incidentImageName}
                eventKey="inboxPageViewIncidentDocument"
              />
            ) : (
              <span id="noImageMessage">{text("default_none", "None")}</span>
            )}
          </dd>
        </div>
      </dl>
      <header>
        <h3>
          {isStakeholder()
            ? text("inbox_feedbackText", "Comments")
            : text("inbox_description", "DESCRIPTION")}
        </h3>
        {translates && (
          <NativeSelect
            size="xs"
            variant="unstyled"
            className="report-language"
            aria-label={text("changeLanguage", "Change Language")}
            leftSection={<IconLanguage size={17} />}
            data={translationChoices()}
            value={language}
            onChange={(event) => setLanguage(event.currentTarget.value)}
          />
        )}
      </header>
      <p id="displaySuggestedScript" className="report-text" lang={translatedTo} aria-live="polite">
        {report?.replyComment ?? row.studentComment}
      </p>
    </section>
  );
}
