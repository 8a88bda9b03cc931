import { randomBytes } from "node:crypto";
import type { ServerResponse } from "node:http";

const escapeMarkup = (text: string) => text.replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`);

/** The screen texts that a refused sign-in shows, by label key and with the built-in text. */
export const refusals = {
  wrong: ["default_error_notmatched", "Invalid Username or Password."],
  locked: ["login_attemptextended", "Number of attempts extended"],
  inactive: ["login_userinactive", "User is Inactive"],
} as const;

interface Form {
  action: string;
  username: string;
  refused?: keyof typeof refusals;
  backTo: string;
}

const style = `
*{box-sizing:border-box}
body{margin:0;min-height:100vh;display:grid;place-items:center;padding:24px 16px;background:#eef3f4;color:#1d2b30;
font:16px/1.5 system-ui,-apple-system,"Segoe UI",Roboto,sans-serif}
main{width:100%;max-width:400px;background:#fff;border-radius:16px;padding:32px 28px;box-shadow:0 12px 40px -18px rgba(15,61,76,.4)}
img{width:44px;height:44px}h1{font-size:24px;line-height:1.25;margin:14px 0 22px;font-weight:650}
label{display:block;font-size:14px;font-weight:600;margin:0 0 6px}
input{width:100%;font:inherit;padding:11px 13px;border:1px solid #b6c5ca;border-radius:10px;margin-bottom:18px;background:#fff;color:inherit}
input:focus,button:focus-visible,a:focus-visible{outline:3px solid #7fc3d3;outline-offset:1px;border-color:#0f6478}
button{width:100%;font:inherit;font-weight:650;border:0;border-radius:10px;padding:12px;background:#0f6478;color:#fff;cursor:pointer}
button:hover{background:#0c5364}
p.refused{margin:0 0 18px;padding:10px 13px;border-radius:10px;background:#fdecea;color:#8c1d18;font-size:15px}
a::first-letter{text-transform:uppercase}a{display:block;text-align:center;margin-top:18px;color:#0f6478;font-size:15px}`;

/** Takes the texts of the language that the entry page has loaded: it is kept in the same browser. */
const translate = `try{const t=JSON.parse(localStorage.getItem("languageLabelList")||"{}");
for(const e of document.querySelectorAll("[data-label]")){const s=t[e.dataset.label];if(typeof s==="string"&&s)e.textContent=s}}catch{}
document.querySelector(document.getElementById("username").value?"#password":"#username").focus()`;

function send(response: ServerResponse, title: string, content: string, script: string) {
  const nonce = randomBytes(12).toString("base64");
  response.statusCode = 200;
  response.setHeader("Content-Type", "text/html; charset=utf-8");
  response.setHeader("Cache-Control", "no-store");
  response.setHeader(
    "Content-Security-Policy",
    `default-src 'none'; img-src 'self'; style-src 'unsafe-inline'; script-src 'nonce-${nonce}'; frame-ancestors 'none'; base-uri 'none'`,
  );
  response.end(`<!doctype html><html lang="en"><head><meta charset="utf-8">
<meta name="viewport" content="width=device-width,initial-scale=1"><title>${title}</title><style>${style}</style></head>
<body><main>${content}</main><script nonce="${nonce}">${script}</script></body></html>`);
}

export function sendForm(response: ServerResponse, { action, username, refused, backTo }: Form) {
  const [key, text] = refused ? refusals[refused] : [];
  const refusal = key ? `<p class="refused" role="alert" data-label="${key}">${text}</p>` : "";
  send(
    response,
    "Quorvane®",
    `<svg width="44" height="44" viewBox="0 0 32 32" aria-hidden="true"><path fill="#0f3d4c" d="M16 2c8 0 14 5.300 14 12.200S24 26.400 16 26.400c-1 0-2-.1-2.900-.3L6.200 30a.6.6 0 0 1-.9-.6l.8-5.900C3.500 21.300 2 18 2 14.200 2 7.300 8 2 16 2Z"/><path fill="none" stroke="#ffd9a0" stroke-width="2.600" stroke-linecap="round" stroke-linejoin="round" d="m10.500 14.600 3.800 3.700 7.400-7.900"/></svg>
<h1 data-label="login_loginbutton">Login</h1>${refusal}
<form method="post" action="${escapeMarkup(action)}">
<label for="username" data-label="login_username">Username</label>
<input id="username" name="username" value="${escapeMarkup(username)}" autocomplete="username" autocapitalize="none" spellcheck="false" required maxlength="200">
<label for="password" data-label="login_password">Password</label>
<input id="password" name="password" type="password" autocomplete="current-password" required maxlength="500">
<button type="submit" data-label="login_loginbutton">Login</button></form>
<a href="${escapeMarkup(backTo)}" data-label="default_back">Back</a>`,
    translate,
  );
}

/** Sign-out was asked for and confirmed in the application: the form goes off by itself. */
export function sendLogout(response: ServerResponse, form: string) {
  const confirmed = form.replace(
    "</form>",
    '<input type="hidden" name="logout" value="yes"><button>Log Out</button></form>',
  );
  send(response, "Quorvane®", confirmed, "document.forms[0].submit()");
}
