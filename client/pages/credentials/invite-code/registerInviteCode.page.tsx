/*
 * Asks for an invite code, has the service check it and leads to one of two registration pages.
 * The status in the answer decides: "0" stores the code with its details in the tab and leaves,
 * anything else shows a text and stays. The address parameter `form` selects the page that
 * follows, and with it the layout in which the invite is stored.
 */
import { TextInput } from "@mantine/core";
import { useState } from "react";
import type { Answer } from "../../../../contract/subjects";
import { reasonOf } from "../../../common/request";
import { leaveFor } from "../../../common/screen/busy";
import { session } from "../../../common/stores";
import { text } from "../../../common/texts/labels";
import { openEntryPage, send } from "../steps/requests";
import { asTyped, fieldMessage, Step, StepButtons } from "../steps/step";
import { openFirstStep } from "../steps/visitor-page";
import { inviteStatusText } from "./status";

/**
 * The store has to be filled before leaving, because the next page requires `inviteCodeData` or
 * `inviteCodeVal` as soon as it loads.
 */
function handOver(inviteCodeVal: string, answer: Answer<"restAdminWsUrl", "validateInviteCodeNew">) {
  const { expStatus, isPassResetQue, languageId, userTypeCode, userTypeName } = answer;
  if (new URLSearchParams(location.search).get("form") === "invRegister") {
    session.write("inviteCodeData", { inviteCodeVal, userTypeCode, isPassResetQue });
    return leaveFor("invRegister");
  }
  // The names here are the store's keys, and later pages look them up by exactly these;
  // `languageId` is stored under a different one.
  const keys = {
    inviteCodeVal,
    expStatus,
    isPassResetQue,
    inviteCodelanguageId: languageId,
    userTypeCode,
    userTypeName,
  };
  for (const [key, value] of Object.entries(keys)) session.set(key, value);
  leaveFor("register");
}

function InviteCodeEntry() {
  const [code, setCode] = useState("");
  const [message, setMessage] = useState("");

  async function validateInviteCode() {
    const inviteCode = code.trim();
    // A code of spaces alone is trimmed to nothing and never sent.
    if (!inviteCode) return setMessage(text("enterInviteToken", "Please enter invite code."));
    const answer = await send("restAdminWsUrl", "validateInviteCodeNew", { inviteCode });
    if (!answer) return;
    // A reason given by the service ends the check before the status is looked at, and the typed
    // code stays.
    if (reasonOf(answer)) return setMessage(reasonOf(answer));
    const status = String(answer.expStatus);
    setMessage(status === "0" ? "" : inviteStatusText(status));
    // Only an exceeded limit leaves the code in the field. Emptying it does no harm to status "0",
    // since `handOver` gets the trimmed copy.
    if (status !== "2") setCode("");
    if (status === "0") handOver(inviteCode, answer);
  }

  const label = text("inviteCodelbl", "Invite Code");
  return (
    <Step title={text("registerAccount", "Register")} onBack={openEntryPage} onSubmit={validateInviteCode}>
      <TextInput
        id="txtInviteCode"
        label={label}
        placeholder={label}
        required
        value={code}
        onChange={(event) => setCode(event.currentTarget.value)}
        onFocus={() => code && setMessage("")}
        error={fieldMessage("errortxtInviteCode", message)}
        autoFocus
        autoComplete="off"
        size="md"
        {...asTyped}
        autoCapitalize="characters"
      />
      <p id="needAccountlable">
        {text("needInviteCode", "Need a Code?")}{" "}
        <a href="create-account">{text("login_contactus", "Contact us!")}</a>
      </p>
      <StepButtons main={text("oPaginate_sNext", "Next")} id="nextbtn" />
    </Step>
  );
}

openFirstStep(InviteCodeEntry);
