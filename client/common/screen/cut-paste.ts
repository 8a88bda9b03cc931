import { text } from "../texts/labels";

// What is pasted into a single line loses its line breaks.
const withoutBlanks = (words: string) => words.replace(/\s+/g, "");

/** A browser leaves out what is pasted beyond a field's limit, without a word. This says so at the field. */
export function tellCutPastes() {
  document.addEventListener("paste", ({ target: field, clipboardData }) => {
    if (!(field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement)) return;
    if (field.maxLength < 0) return;
    const pasted = withoutBlanks(clipboardData?.getData("text") ?? "");
    setTimeout(() => {
      // An emoji that does not fit whole leaves some places empty.
      if (field.value.length < field.maxLength - 10 || withoutBlanks(field.value).includes(pasted)) return;
      const full = "No more than {count} characters fit here. Please check the end.";
      field.setCustomValidity(text("form_textFull", full, { count: field.maxLength }));
      field.reportValidity();
      // Told once: left standing, it would keep the form from being sent.
      const clear = () => field.setCustomValidity("");
      for (const next of ["keydown", "click", "input"])
        addEventListener(next, clear, { once: true, capture: true });
    });
  });
}
