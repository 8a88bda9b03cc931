/*
 * Builds the entry page from elements that exist once per module, then works through whatever the
 * address asks for. The page is drawn and filled with texts first; an activation link is handled
 * alongside, while the main path loads the language's texts, continues an open session, finishes a
 * return from the identity server and last takes a start from the HR portal. fillTexts runs again
 * whenever texts or the activation result change, so it has to be repeatable. On a visit that will
 * probably pass straight through, the form is hidden until that path has ended.
 */
import { deployment } from "../../../common/deployment";
import { activationToken, textParameter } from "../../../common/navigation/address";
import { startHere } from "../../../common/navigation/back";
import { startPage } from "../../../common/navigation/start-page";
import { drawn, isLeaving, whileBusy } from "../../../common/screen/busy";
import { element } from "../../../common/screen/element";
import { text, textUnlessEnglish } from "../../../common/texts/labels";
import { initLandingProcess } from "../landing/landing-process";
import { rememberedName, rememberName } from "../remembered-name";
import type { Activation } from "../visitor-frame/activation";
import { drawFrame, fillFrameTexts } from "../visitor-frame/draw-frame";
import { drawLanguageMenu } from "../visitor-frame/language-menu";
import { loadLanguageList, loadTexts, suggestLanguage } from "../visitor-frame/languages";
import { continueSession, finishSignIn, signInAs } from "./identity-sign-in";

const activationStatus = element("p", { id: "activationStatus", role: "status", hidden: true });
const title = element("h2");
const label = element("label", { htmlFor: "txtLoginName" });
const field = element("input", {
  id: "txtLoginName",
  value: rememberedName(),
  autocomplete: "off",
  autocapitalize: "none",
  spellcheck: false,
});
const problem = element("p", { id: "loginNameProblem", className: "login-error", role: "alert" });
const button = element("button", { type: "submit" });
const account = element("span");
const signUp = element("a", { href: "onboarding" });
const menu = element("div", { id: "divMenu" });
field.setAttribute("aria-describedby", problem.id);
field.setAttribute("autocorrect", "off");
button.dataset.buttonName = "indexPageloginButton";
signUp.dataset.buttonName = "indexPageSignUp";

/**
 * Kept for the module, so that a later change of language can tell the result again; undefined
 * until the activation call has ended.
 */
let activation: Activation | undefined;

/** Fills in the texts of the current language. */
function fillTexts(page: HTMLElement) {
  fillFrameTexts(page);
  label.textContent = text("default_username_password", "Username/Email id");
  field.title = text("Logintooltip", "Please fill out this field");
  title.textContent = textUnlessEnglish("login_loginbutton", "LOGIN");
  button.textContent = title.textContent;
  account.textContent = textUnlessEnglish("login_needaccount", "Don't have an account?");
  signUp.textContent = textUnlessEnglish("registerAccount", "Sign Up");
  activation?.tellIn(activationStatus);
}

function onLogin(event: Event) {
  event.preventDefault();
  const typed = field.value.trim();
  rememberName(field.value);
  problem.textContent = typed ? "" : text("entry_nameMissing", "Please enter username/email id");
  field.ariaInvalid = String(!typed);
  // The identity step gets the trimmed name, so a field with nothing but spaces counts as empty
  // and takes the focus back.
  if (typed) void signInAs(typed);
  else field.focus();
}

/** Hides the form while a return from the identity server or the HR portal is processed. */
async function passThrough(form: HTMLElement, enter: () => Promise<void>) {
  form.classList.add("entry-passed");
  await whileBusy(enter);
  // A form that takes no "Enter" yet must not be seen.
  await drawn();
  // While the browser is already leaving, the form stays hidden, so it does not flash up before
  // the next page.
  if (!isLeaving()) form.classList.remove("entry-passed");
}

interface Visit {
  lastName?: string;
  /** Somebody may be signed in in this browser. */
  goesOn: boolean;
}

/** The entry page: the name form, activation links, and returns from the HR portal and the identity server. */
export async function openEntryPage({ lastName = "", goesOn }: Visit) {
  const page = startPage();
  startHere();
  const form = element("form", { className: "entry-name", noValidate: true, onsubmit: onLogin });
  form.append(label, field, problem, button);
  const noAccount = element("p", { className: "entry-sign-up" }, account, " ", signUp);
  const place = drawFrame(page);
  place.append(activationStatus, title, form, deployment.managesElsewhere ? "" : noAccount, menu);
  fillTexts(page);
  // Fills an empty field only: a remembered name, set when the field was created, wins over
  // lastName.
  field.value ||= lastName;
  field.focus();

  const token = activationToken();
  const isFromPortal = Boolean(textParameter("Auth"));
  // For a start from the portal the language parameter is left to signInFromPortal, which reads it
  // itself.
  if (!isFromPortal) suggestLanguage(textParameter("language"));
  if (token)
    void whileBusy(async () => {
      // Loaded on demand, so visits without an activation token do not fetch this code.
      const { activateAccount } = await import("../visitor-frame/activation");
      activation = await activateAccount(token);
      // Without a page of its own in the answer, the link keeps the address it has.
      signUp.href = activation.signUpPage ?? signUp.href;
      fillTexts(page);
    });
  const enter = async () => {
    // Every answer is shown in the person's language, so the texts come first.
    await loadTexts();
    fillTexts(page);
    // Requested once and not awaited here: both drawings of the menu share this promise, and a
    // slow list does not hold up the sign-in.
    const languages = loadLanguageList();
    const drawMenu = async () => drawLanguageMenu(menu, await languages, () => fillTexts(page));
    void drawMenu();
    if (goesOn) await continueSession();
    const typed = await finishSignIn(location.search);
    field.value ||= typed ?? "";
    if (!isFromPortal) return;
    const { signInFromPortal } = await import("../from-elsewhere/portal-sign-in");
    await signInFromPortal(initLandingProcess);
    // A question may stand before the form by now, in another language.
    fillTexts(page);
    void drawMenu();
  };
  // The name must follow "?" or "&": "?code=abc" counts as a return, "?language=3" and
  // "?barcode=1" do not.
  const isReturn = /[?&](code|error|Auth|realm)=/.test(location.search);
  // Hides the whole second half of the page, not the name form alone.
  await (goesOn || isReturn ? passThrough(place, enter) : enter());
}
