/** What a stranger may call, written down a second time: opening an endpoint takes two changes. */
export const publicEndpoints: Record<string, string[]> = {
  signIn: [
    // Shown before anybody has signed in.
    "getLanguageLabel",
    "languageForVoxtrel",
    // Each proves the person by what it is sent: a password, a code, a token, a link.
    "is-norvale-domain",
    "get-kc-token",
    "authenticateByUsername",
    "authenticate",
    "authenticateWithHcm",
    "findUserBySocialMediaId",
    "activateAccount",
  ],

  credentials: [],

  signUp: [],

  // Pick lists of the forms before sign-in.
  clients: ["loadTimeZoneList", "countryForVoxtrel"],

  geo: [],
};
