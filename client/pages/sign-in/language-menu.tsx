/*
 * Shows the languages in a select, with the flag of the current one beside it. A choice is only
 * reported through `onChoose`; the selection moves when the caller passes back a new `languageId`.
 */
import { text } from "../../common/labels";
import type { Language } from "./languages";

interface Props {
  languages: Language[];
  languageId: string;
  /** Without it the list is shown, and cannot be changed. */
  onChoose?(language: Language): void;
}

/** The languages by their own names. */
export function LanguageMenu({ languages, languageId, onChoose }: Props) {
  if (languages.length === 0) return <div id="divMenu" />;
  // Compared as strings, because a select's value is one: an id of 7 matches "7". Where no
  // language matches, the flag is left out.
  const current = languages.find((l) => String(l.languageId) === languageId);
  return (
    <div id="divMenu">
      {current && (
        <span className={`flagIocn ${current.cssClass}`} aria-hidden="true">
          {current.shortCode}
        </span>
      )}
      <select
        id="languages"
        disabled={!onChoose}
        aria-label={text("default_language", "Language")}
        value={languageId}
        onChange={(event) => {
          const chosen = languages.find((l) => String(l.languageId) === event.currentTarget.value);
          if (chosen) onChoose?.(chosen);
        }}
      >
        {languages.map((l) => (
          <option key={l.languageId} id={`navToggle${l.languageId}`} value={l.languageId}>
            {l.aliasLanguage}
          </option>
        ))}
      </select>
    </div>
  );
}
