/*
 * Builds the sign-in, organisation choice, logout and breakdown pages as whole HTML strings with
 * stylesheet and script inlined. Each goes through page, which makes headers and body together
 * because both carry the same nonce, and then through translated, which fills in the shipped
 * labels. sendForm writes the response itself, while logoutPage and breakdownPage hand headers and
 * body back to the caller.
 */
import { randomBytes } from "node:crypto";
import { readFileSync } from "node:fs";
import type { IncomingMessage, ServerResponse } from "node:http";
import { escapeMarkup } from "../core/text";
import { shippedLabelsFor } from "../reference/languages";
import type { AccountChoice } from "./passwords";
import { type SignInFault, signInRefusals } from "./refusals";

interface Form {
  action: string;
  username: string;
  language?: string;
  refused?: SignInFault;
  /** Asks for the organisation in place of the password. */
  choice?: { sealed: string; organisations: AccountChoice[] };
  backTo: string;
  /** The page for a forgotten password. */
  recoverAt: string;
}

/**
 * Resolved against this module, not the working directory. Both files are read once at import, so
 * a change to them shows only after a restart.
 */
const read = (name: string) => readFileSync(new URL(name, import.meta.url), "utf8");
const style = read("form-page.css");
const script = read("form-page.js");

const logo = `<svg viewBox="0 0 32 32" aria-hidden="true"><path fill="#0f3d4c" d="M16 2c8 0 14 5.300 14 12.200S24 26.400 16 26.400c-1 0-2-.1-2.900-.3L6.200 30a.6.6 0 0 1-.9-.6l.8-5.900C3.500 21.300 2 18 2 14.200 2 7.300 8 2 16 2Z"/><path fill="none" stroke="#ffd9a0" stroke-width="2.600" stroke-linecap="round" stroke-linejoin="round" d="m10.500 14.600 3.800 3.700 7.400-7.900"/></svg>`;

const footer = `<footer>© 2023 Quorvane® <span data-label="footer_copyright_rights">All rights reserved.</span> <span data-label="footer_version">Version 2022.04.01</span></footer>`;

/** The window over the phone application has no local store of ours, so the language comes with the request. */
function translated(markup: string, language: string) {
  const labels = language === "en" ? undefined : shippedLabelsFor(language);
  if (!labels) return markup;
  const inLanguage = markup.replace('<html lang="en">', `<html lang="${language}">`);
  // Matches only where data-label is the last attribute and text follows: for login_username it
  // swaps Username, up to the next tag. A missing or empty label keeps the English text. Labels
  // are escaped here, while the kept text is markup already.
  return inLanguage.replace(/(data-label="(\w+)">)([^<]*)/g, (_all, start, key, text) => {
    const label = labels[key];
    return start + (typeof label === "string" && label ? escapeMarkup(label) : text);
  });
}

function page(content: string, language = "en", frames = "'none'") {
  // The policy lets only a script with this nonce run, so it must be new for each page and equal
  // in header and script tag.
  const nonce = randomBytes(12).toString("base64");
  const headers = {
    "Content-Type": "text/html; charset=utf-8",
    "Cache-Control": "no-store",
    "Content-Security-Policy": `default-src 'none'; img-src 'self'; style-src 'unsafe-inline'; script-src 'nonce-${nonce}'; frame-ancestors ${frames}; base-uri 'none'`,
  };
  // The script stands last in the body because it looks up the fields and the logout form as soon
  // as it runs.
  const body = `<!doctype html><html lang="en"><head><meta charset="utf-8">
<meta name="viewport" content="width=device-width,initial-scale=1"><title>Quorvane®</title><style>${style}</style></head>
<body><header><p data-label="entry_welcomeTo">WELCOME TO</p><b>${logo} Quorvane®</b></header><main>${content}</main>${footer}<script nonce="${nonce}">${script}</script></body></html>`;
  return { headers, body: translated(body, language) };
}

export function sendForm(
  response: ServerResponse,
  { action, username, language, refused, choice, backTo, recoverAt }: Form,
) {
  if (choice) return sendChoice(response, action, choice, language);
  // Without a refusal, key is undefined and no paragraph appears. The text goes into the page
  // unescaped, so the entries of signInRefusals must be valid markup.
  const [, key, text] = refused ? signInRefusals[refused] : [];
  const refusal = key
    ? `<p id="refusal" class="refused" role="alert"><span data-label="${key}">${text}</span>${refused === "locked" ? wayOn : ""}</p>`
    : "";
  // refusal must be an empty string, not undefined, when there is none, because the template
  // prints its value among the password field's attributes too.
  const { headers, body } = page(
    `<h1 data-label="login_loginbutton">Login</h1>${refusal}
<form method="post" action="${escapeMarkup(action)}">
<label for="username" data-label="login_username">Username</label>
<input id="username" name="username" value="${escapeMarkup(username)}" autocomplete="off" autocapitalize="none" autocorrect="off" spellcheck="false" required maxlength="200">
<label for="password" data-label="login_password">Password</label>
<input id="password" name="password" type="password" autocomplete="current-password"${refusal && ' aria-describedby="refusal"'} required maxlength="500">
<button type="submit" data-label="login_loginbutton">Login</button></form>
<a href="${escapeMarkup(recoverAt)}" data-label="default_forgotpassword">Forgot Password?</a>
<a href="${escapeMarkup(backTo)}" data-label="default_back">Back</a>`,
    language,
  );
  response.writeHead(200, headers).end(body);
}

const wayOn = ' <span data-label="signIn_lockedHint">Please wait 15 minutes, or get a new password.</span>';

function sendChoice(
  response: ServerResponse,
  action: string,
  { sealed, organisations }: NonNullable<Form["choice"]>,
  language?: string,
) {
  // The buttons share one form and one name. The browser sends only the value of the pressed one,
  // beside the sealed choice.
  const buttons = organisations.map(
    ({ clientId, clientName }) =>
      `<button name="clientId" value="${clientId}">${escapeMarkup(clientName)}</button>`,
  );
  const { headers, body } = page(
    `<h1 data-label="signIn_whichOrganisation">Which organization do you mean?</h1>
<form method="post" action="${escapeMarkup(action)}"><input type="hidden" name="choice" value="${sealed}">
${buttons.join("\n")}</form>`,
    language,
  );
  response.writeHead(200, headers).end(body);
}

export function logoutPage(form: string) {
  // Only the first closing tag is replaced. The hidden field carries the yes, because the page's
  // script finds it by name and submits the form without a button. The visible button serves where
  // no script runs.
  const confirmed = form.replace(
    "</form>",
    '<input type="hidden" name="logout" value="yes"><button data-label="default_logout">Log Out</button></form>',
  );
  return page(confirmed);
}

/**
 * Where somebody waits, it tries again by itself: the phone application has no button for that. What was sent is not sent
 * again.
 */
export function breakdownPage({ method, url = "" }: IncomingMessage, reference: string) {
  // get returns null for a missing parameter, which would not trigger the default language of
  // page, so it becomes undefined. "/a?ui_locales=de" gives "de".
  const language = new URLSearchParams(url.split("?")[1]).get("ui_locales") ?? undefined;
  const { headers, body } = page(
    `<h1 data-label="failure_waits">Something went wrong on our side. Please wait: it goes on by itself.</h1>
<p><span data-label="failure_reference">Reference</span> ${reference}</p>`,
    language,
    // The dashboard shows maps in frames.
    "'self'",
  );
  return { headers: { ...headers, Refresh: method === "GET" ? "5" : "5; url=/CVoxtrelApp/index" }, body };
}
