import { randomBytes } from "node:crypto";
import type { ServerResponse } from "node:http";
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

/** Matches the entry page. */
const style = `
*{box-sizing:border-box}
body{margin:0;min-height:100dvh;display:grid;grid-template:"welcome form" 1fr "footer form" auto/minmax(0,1fr) minmax(420px,42%);background:#0f3d4c;color:#1d2b30;
font:16px/1.5 system-ui,-apple-system,"Segoe UI",Roboto,"Noto Sans","Noto Sans CJK JP",sans-serif}
header{position:sticky;top:0;display:grid;grid-area:welcome/welcome/footer;align-content:center;height:100dvh;padding:48px clamp(32px,7vw,110px);color:#fff}
header p{margin:0 0 10px;color:#a9cbd3;font-weight:600;letter-spacing:.14em}
header b{display:flex;align-items:center;gap:16px;font-size:clamp(34px,4.2vw,54px);font-weight:650;line-height:1.1}
svg{flex:none;width:56px;height:56px;padding:6px;border-radius:14px;background:#fff}
main{display:grid;grid-area:form;align-content:center;padding:48px clamp(28px,5vw,84px);background:#fff}
h1{font-size:clamp(22px,2vw,26px);line-height:1.25;margin:0 0 22px;font-weight:650}
label{display:block;margin-bottom:4px;font-weight:600}
input{width:100%;height:44px;font:inherit;padding:0 13px;border:1px solid #75878d;border-radius:8px;margin-bottom:16px;background:#fff;color:inherit}
input:focus{outline:2px solid #0f6478;outline-offset:-1px}button:focus-visible,a:focus-visible{outline:3px solid #0f6478;outline-offset:2px}
button{width:100%;height:44px;font:inherit;font-weight:600;border:1px solid transparent;border-radius:8px;margin-top:4px;background:#0f6478;color:#fff;cursor:pointer}button+button{margin-top:12px}
button:hover{background:#0c5364}
p.refused span{display:block}p.refused{margin:0 0 18px;padding:11px 14px;border-radius:10px;background:#fdecea;color:#a3231d}
a::first-letter{text-transform:uppercase}a{justify-self:center;padding:10px 14px;margin-top:14px;color:#0f6478;font-weight:600}a+a{margin-top:0}
[data-label=login_loginbutton]:lang(en){text-transform:uppercase}
footer{grid-area:footer;padding:18px;color:#a9cbd3;font-size:13px;text-align:center;text-wrap:balance}
@media (max-width:860px){body{grid-template:"welcome" auto "form" 1fr "footer" auto/minmax(0,1fr)}header{position:static;grid-area:welcome;height:auto;padding:30px 24px 26px}header p{margin-bottom:4px;font-size:13px}header b{gap:12px;font-size:30px}
svg{width:42px;height:44px;padding:4px;border-radius:10px}main{align-content:start;padding:34px 24px;border-radius:22px 22px 0 0}footer{padding-inline:24px}}`;

const logo = `<svg viewBox="0 0 32 32" aria-hidden="true"><path fill="#0f3d4c" d="M16 2c8 0 14 5.300 14 12.200S24 26.400 16 26.400c-1 0-2-.1-2.900-.3L6.200 30a.6.6 0 0 1-.9-.6l.8-5.900C3.500 21.300 2 18 2 14.200 2 7.300 8 2 16 2Z"/><path fill="none" stroke="#ffd9a0" stroke-width="2.600" stroke-linecap="round" stroke-linejoin="round" d="m10.500 14.600 3.800 3.700 7.400-7.900"/></svg>`;

const footer = `<footer>© 2023 Quorvane® <span data-label="footer_copyright_rights">All rights reserved.</span> <span data-label="footer_version">Version 2022.04.01</span></footer>`;

/** Applies the labels that the entry page left in the local store: the organisation may have changed them. */
const translate = `try{const t=JSON.parse(localStorage.getItem("languageLabelList")||"{}");
if(t.lang_meta)document.documentElement.lang=t.lang_meta;
for(const e of document.querySelectorAll("[data-label]")){const s=t[e.dataset.label];if(typeof s==="string"&&s)e.textContent=s}}catch{}
`;
/** A second tap would break the sign-in off that the first has started. It counts again after 20 seconds, or a step back. */
const sendOnce = `let sent=-2e4;onpageshow=()=>{sent=-2e4};onsubmit=e=>{if(e.timeStamp-sent<2e4)e.preventDefault();else sent=e.timeStamp};
`;
/** The answer to a wrong password is a page that a step back or a reload would ask for by sending the password again. */
const forgetSent = `history.replaceState(null,"");
`;
const focus = `document.querySelector(document.getElementById("username").value?"#password":"#username").focus()`;

/** The window over the phone application has no local store of ours, so the language comes with the request. */
function translated(markup: string, language: string) {
  const labels = language === "en" ? undefined : shippedLabelsFor(language);
  if (!labels) return markup;
  const inLanguage = markup.replace('<html lang="en">', `<html lang="${language}">`);
  return inLanguage.replace(/(data-label="(\w+)">)([^<]*)/g, (_all, start, key, text) => {
    const label = labels[key];
    return start + (typeof label === "string" && label ? escapeMarkup(label) : text);
  });
}

function page(content: string, script: string, language = "en") {
  const nonce = randomBytes(12).toString("base64");
  const headers = {
    "Content-Type": "text/html; charset=utf-8",
    "Cache-Control": "no-store",
    "Content-Security-Policy": `default-src 'none'; img-src 'self'; style-src 'unsafe-inline'; script-src 'nonce-${nonce}'; frame-ancestors 'none'; base-uri 'none'`,
  };
  const body = `<!doctype html><html lang="en"><head><meta charset="utf-8">
<meta name="viewport" content="width=device-width,initial-scale=1"><title>Quorvane®</title><style>${style}</style></head>
<body><header><p data-label="entry_welcomeTo">WELCOME TO</p><b>${logo} Quorvane®</b></header><main>${content}</main>${footer}<script nonce="${nonce}">${sendOnce}${forgetSent}${script}</script></body></html>`;
  return { headers, body: translated(body, language) };
}

export function sendForm(
  response: ServerResponse,
  { action, username, language, refused, choice, backTo, recoverAt }: Form,
) {
  if (choice) return sendChoice(response, action, choice, language);
  const [, key, text] = refused ? signInRefusals[refused] : [];
  const refusal = key
    ? `<p id="refusal" class="refused" role="alert"><span data-label="${key}">${text}</span>${refused === "locked" ? wayOn : ""}</p>`
    : "";
  const { headers, body } = page(
    `<h1 data-label="login_loginbutton">Login</h1>${refusal}
<form method="post" action="${escapeMarkup(action)}">
<label for="username" data-label="login_username">Username</label>
<input id="username" name="username" value="${escapeMarkup(username)}" autocomplete="off" autocapitalize="none" spellcheck="false" required maxlength="200">
<label for="password" data-label="login_password">Password</label>
<input id="password" name="password" type="password" autocomplete="current-password"${refusal && ' aria-describedby="refusal"'} required maxlength="500">
<button type="submit" data-label="login_loginbutton">Login</button></form>
<a href="${escapeMarkup(recoverAt)}" data-label="default_forgotpassword">Forgot Password?</a>
<a href="${escapeMarkup(backTo)}" data-label="default_back">Back</a>`,
    translate + focus,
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
  const buttons = organisations.map(
    ({ clientId, clientName }) =>
      `<button name="clientId" value="${clientId}">${escapeMarkup(clientName)}</button>`,
  );
  const { headers, body } = page(
    `<h1 data-label="signIn_whichOrganisation">Which organization do you mean?</h1>
<form method="post" action="${escapeMarkup(action)}"><input type="hidden" name="choice" value="${sealed}">
${buttons.join("\n")}</form>`,
    translate,
    language,
  );
  response.writeHead(200, headers).end(body);
}

/** Submits itself, because the person has already confirmed in the application. */
export function logoutPage(form: string) {
  const confirmed = form.replace(
    "</form>",
    '<input type="hidden" name="logout" value="yes"><button data-label="default_logout">Log Out</button></form>',
  );
  return page(confirmed, `${translate}document.forms[0].submit()`);
}
