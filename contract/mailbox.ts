const atom = String.raw`[^<>()[\]\\.,;:@"\s]+`;
const localPart = String.raw`${atom}(?:\.${atom})*|".+"`;
const domain = String.raw`\[\d{1,3}(?:\.\d{1,3}){3}\]|(?:[a-zA-Z\d-]+\.)+[a-zA-Z]{2,}`;
const addressForm = new RegExp(`^(?:${localPart})@(?:${domain})$`);

/** The form of an address, as the registration and profile forms test it. */
export const validateEmail = (text: string) => addressForm.test(text);

/** Stricter than the form: a mail program must not be able to read a second recipient or a header in it. */
export const isMailbox = (text: string) =>
  text.length <= 200 && !/[,;<>\p{Cc}]|@.*@/u.test(text) && validateEmail(text);
