/**
 * Writes a message into every element of a class; the empty text clears it. Leave those elements without
 * children. A field of a form shows its message through its own `error` instead.
 */
export function checkValidation(spanClass: string, message: string) {
  for (const line of document.getElementsByClassName(spanClass)) {
    line.textContent = message;
    line.setAttribute("role", "alert");
    line.setAttribute("data-field-message", "");
  }
}
