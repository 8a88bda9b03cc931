/** What a stranger may call. Everything else wants a signed-in person. */
export const openEndpoints: ReadonlySet<string> = new Set([
  // Screen texts and languages: shown before anybody has signed in.
  "restAdminWsUrl/getLanguageLabel",
  "restAdminWsUrl/languageForVoxtrel",
  // The ways in. Each proves the person by what it is sent: a password, a code, a token, a link.
  "restAdminWsUrl/is-norvale-domain",
  "restAdminWsUrl/get-kc-token",
  "restAdminWsUrl/authenticateByUsername",
  "restAdminWsUrl/authenticate",
  "restAdminWsUrl/authenticateWithHcm",
  "restAdminWsUrl/findUserBySocialMediaId",
  "registrationWsUrl/activateAccount",
]);
