/*
 * Has a person change the password in the middle of signing in, then lets the sign-in go on. What
 * the sign-in left is read while the page loads; the prepare step copies it to the page state and
 * the session store and clears the local one. Once the service has accepted the new password, the
 * sign-in answer is rebuilt from the signed-in user and the session and routed to the landing.
 */
import { deployment } from "../../../common/deployment";
import { topPage } from "../../../common/navigation/top-page";
import { whileBusy } from "../../../common/screen/busy";
import { showDialog } from "../../../common/screen/dialogs";
import { signedInUser } from "../../../common/signed-in/user";
import { local, session } from "../../../common/stores";
import { text, textUnlessEnglish } from "../../../common/texts/labels";
import { readPageState, writePageState } from "../../../common/typed/page-state";
import { landAfterPassword, routeLoginAnswer } from "../../sign-in/shared";
import { errorsOf, PasswordField, UserNameField, usePasswords } from "../steps/password-fields";
import { changeRefusal } from "../steps/password-texts";
import { openEntryPage, send, sessionLanguage } from "../steps/requests";
import { BackToLogin, Step, StepButtons } from "../steps/step";
import { openFirstStep } from "../steps/visitor-page";

const nameKey = "userForChangePassword";
const keys = [nameKey, "USERINFO", "STACKHOLDERFLAG", "USERLASTLOGIN", "hcmBackUrl"];

/**
 * The sign-in leaves the person in the local store, because this page empties the session store. A reload finds them in
 * the browser's history.
 */
const handOver: Record<string, string | null> =
  local.get(nameKey) === null
    ? (readPageState("handOver") ?? {})
    : Object.fromEntries(keys.map((key) => [key, local.get(key)]));
/**
 * Empty when neither the local store nor the page state gave a name. The last lines then leave for
 * the index page, unless deployment.managesElsewhere opens the form all the same.
 */
const loginName = handOver[nameKey] ?? "";

function takeHandOver() {
  // Has to come along with the removal below: once the local keys are gone, a reload can find the
  // person only in the page state.
  writePageState("handOver", handOver);
  // slice(1) leaves out the login name, which the form takes from the constant above. Keys without
  // a value are skipped, so no empty entries replace what the session holds.
  for (const key of keys.slice(1)) if (handOver[key]) session.set(key, handOver[key]);
  local.remove(...keys);
}

/** Security questions or a one-time password may still be due before the landing. */
function goOn() {
  const user = signedInUser();
  if (!user) return openEntryPage();
  // Has the shape of a successful sign-in answer. changePwd becomes "N" because that duty has just
  // been met, and the session part relies on takeHandOver having put USERLASTLOGIN into the
  // session store.
  const answer = {
    responseCode: 100,
    responseMessage: "",
    user: { ...user, changePwd: "N" as const },
    session: session.read<{ loginTime: string | null }>("USERLASTLOGIN"),
  };
  void whileBusy(() => routeLoginAnswer(answer, { land: landAfterPassword }));
}

const showMessage = (message: string, mark: "done" | "alert") =>
  showDialog({ id: "msgDialog", textId: "msg", message, mark });

function ForcedChange() {
  const form = usePasswords("forcedChange", loginName);

  async function funChangeCreatePassword() {
    if (form.validate().hasErrors) return;
    // The list of answers is null because this form asks no security questions.
    const request = { ...form.values, languageId: sessionLanguage(), questionAnswerList: null };
    const answer = await send("restAdminWsUrl", "changePasswordOld", request);
    // isRefused comes before the codes are looked at, so an answer it claims gets none of the
    // messages below.
    if (!answer || form.isRefused(answer)) return;
    const code = Number(answer.responseCode);
    // A wrong current password is marked at its own field; the other refusals are shown in a
    // dialog.
    if (code === 297) {
      const message = text("credentials_wrongCurrent", "Wrong Current Password");
      return form.setErrors(errorsOf({ field: "oldPassword", messageClass: "oldPass-error", message }));
    }
    if (code !== 100) return showMessage(changeRefusal(answer), "alert");
    void showMessage(
      textUnlessEnglish("chngpass_passwordchangedsuccessmsg", "Password change successfully."),
      "done",
    );
    form.reset();
    // The password is changed, so a reload must not find the handed-over person in the page state
    // again.
    writePageState("handOver", null);
    // Two seconds leave time to read the message, which is not awaited, before the sign-in goes
    // on.
    setTimeout(goOn, 2000);
  }

  return (
    <Step title={text("default_changepassword", "Change Password")} onSubmit={funChangeCreatePassword}>
      <p>
        {text(
          "credentials_chooseOwn",
          "Please choose a new password before you go on. If you were sent a password, that is your current one.",
        )}
      </p>
      <UserNameField form={form} />
      <PasswordField form={form} field="oldPassword" />
      <PasswordField form={form} field="newPassword" />
      <PasswordField form={form} field="confirmPassword" />
      <StepButtons main={text("default_save", "Save")} />
      <BackToLogin />
    </Step>
  );
}

if (loginName || deployment.managesElsewhere) openFirstStep(ForcedChange, { prepare: takeHandOver });
else location.replace(topPage("index"));
