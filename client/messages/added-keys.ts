/**
 * Joins the added text files into one type and exports its keys, so that a misspelt key fails to
 * compile. It has to be an intersection: keyof a union would leave only the keys common to all
 * files. The imports are types only and load no JSON at run time. A new file in the folder must be
 * listed here before its keys are known.
 */
type Added = typeof import("./added/case-inbox.json") &
  typeof import("./added/clients.json") &
  typeof import("./added/concerns.json") &
  typeof import("./added/credentials.json") &
  typeof import("./added/dashboards.json") &
  typeof import("./added/kit.json") &
  typeof import("./added/lookup-lists.json") &
  typeof import("./added/messages.json") &
  typeof import("./added/notices.json") &
  typeof import("./added/people.json") &
  typeof import("./added/shell.json") &
  typeof import("./added/sign-in.json") &
  typeof import("./added/sign-up.json") &
  typeof import("./added/survey.json");

/** The keys of the texts that the label files lack. */
export type AddedKey = keyof Added;
