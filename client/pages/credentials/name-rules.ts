import { text } from "../../common/labels";

/** The cased letters of Unicode 5.1 below U+10000. Today's letter classes hold others. */
const ranges = `41-5A 61-7A AA B5 BA C0-D6 D8-F6 F8-FF 100-1BA 1BC-1BF 1C4-293 295-2AF 370-373 376-377 37B-37D 386
  388-38A 38C 38E-3A1 3A3-3F5 3F7-3FF 400-481 48A-523 531-556 561-587 10A0-10C5 1D00-1D2B 1D62-1D77 1D79-1D9A
  1E00-1F15 1F18-1F1D 1F20-1F45 1F48-1F4D 1F50-1F57 1F59 1F5B 1F5D 1F5F-1F7D 1F80-1FB4 1FB6-1FBC 1FBE 1FC2-1FC4
  1FC6-1FCC 1FD0-1FD3 1FD6-1FDB 1FE0-1FEC 1FF2-1FF4 1FF6-1FFC 2071 207F 2102 2107 210A-2113 2115 2119-211D 2124
  2126 2128 212A-212D 212F-2134 2139 213C-213F 2145-2149 214E 2183-2184 2C00-2C2E 2C30-2C5E 2C60-2C6F 2C71-2C7C
  2C80-2CE4 2D00-2D25 A640-A65F A662-A66D A680-A697 A722-A76F A771-A787 A78B-A78C FB00-FB06 FB13-FB17 FF21-FF3A
  FF41-FF5A`;
const escaped = ranges.replace(/\w+/g, (hex) => `\\u${hex.padStart(4, "0")}`).replace(/\s/g, "");
// Without the "u" flag, so that case is compared by upper-case forms.
const basicLetter = new RegExp(`^[${escaped}]$`, "i");
/** Deseret and the mathematical alphabets. */
const astralLetter = /^(?=\p{L})[\u{10400}-\u{1044F}\u{1D400}-\u{1D7CB}]$/u;

/** Letters, and one blank at most. */
export function validateNameWithLocalLangAllow(name: string): boolean {
  const characters = [...name.replace(" ", "")];
  return characters.length > 0 && characters.every((one) => basicLetter.test(one) || astralLetter.test(one));
}

/** What is wrong with an employee code; the empty one is fine. */
export function validateEmployeeCode(code: string): string | undefined {
  if (/[^\w\s-]/.test(code))
    return text(
      "employeeCodeValidationAlphanumeric",
      'Employee code may only contain letters, digits and the special characters "_" and "-".',
    );
  if (/^[^a-z\d]/i.test(code))
    return text("employeeCodeStartsWith", "Employee code must start with a letter or a digit.");
}
