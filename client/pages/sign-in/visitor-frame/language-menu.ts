import { element } from "../../../common/screen/element";
import { text } from "../../../common/texts/labels";
import { changeLanguage, chosenLanguage, type Language } from "./languages";

/**
 * The languages by their own names, drawn without React, so that the entry page is light. Without `onChange` the list is shown,
 * and cannot be changed.
 */
export function drawLanguageMenu(menu: HTMLElement, languages: Language[], onChange?: () => void) {
  if (languages.length === 0) return;
  const options = languages.map(({ languageId, aliasLanguage }) =>
    element("option", {
      id: `navToggle${languageId}`,
      value: String(languageId),
      textContent: aliasLanguage,
    }),
  );
  const list = element("select", { id: "languages", disabled: !onChange }, ...options);
  const badge = element("span", { ariaHidden: "true" });
  const selected = () => languages.find((language) => String(language.languageId) === list.value);
  const showChosen = () => {
    list.value = chosenLanguage();
    list.ariaLabel = text("default_language", "Language");
    const { shortCode = "", cssClass = "" } = selected() ?? {};
    Object.assign(badge, { className: `flagIocn ${cssClass}`, textContent: shortCode });
  };
  showChosen();
  list.onchange = async () => {
    const chosen = selected();
    if (chosen) await changeLanguage(chosen);
    showChosen();
    onChange?.();
  };
  menu.replaceChildren(badge, list);
}
