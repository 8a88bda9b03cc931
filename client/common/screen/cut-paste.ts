import { text } from "../texts/labels";

/** A browser leaves out what is pasted beyond a field's limit, without a word. This says so at the field. */
export function tellCutPastes() {
  document.addEventListener("paste", ({ target: field, clipboardData }) => {
    if (!(field instanceof HTMLInputElement) || field.maxLength < 0) return;
    const pasted = clipboardData?.getData("text").replace(/[\r\n]+/g, "") ?? "";
    setTimeout(() => {
      if (field.value.length < field.maxLength || field.value.includes(pasted)) return;
      const full = "No more than {count} characters fit here. Please check the end.";
      field.setCustomValidity(text("form_textFull", full, { count: field.maxLength }));
      field.reportValidity();
      field.addEventListener("input", () => field.setCustomValidity(""), { once: true });
    });
  });
}
