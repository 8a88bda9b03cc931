/*
 * Shows the organisation's sign-up link in a dialog and copies it on request. The link is built
 * from the signed-in person's client name and project each time the form renders. Copying selects
 * the read-only field, tries two ways, and reports the outcome in a status line under it.
 */
import { Button, Text, Textarea } from "@mantine/core";
import { useRef, useState } from "react";
import { publicPage } from "../common/navigation/top-page";
import { currentUser, requestContext } from "../common/signed-in/user";
import { text } from "../common/texts/labels";
import { DialogFrame } from "../parts/dialog-frame";
import { FormButtons } from "../parts/form/record-form";
import type { DialogProps } from "./open-dialog";

/** The sign-up page for members of this organisation. */
function createURL(): string {
  // The client comes first: the sign-up pages read it from there, whatever its name.
  const name = encodeURIComponent(currentUser().clientName);
  // Some mail programs end a link at a bare apostrophe.
  const client = `clientcd=${name.replaceAll("'", "%27")}`;
  // encodeURIComponent leaves apostrophes alone, hence the extra step above: "O'Neil & Co" ends up
  // as clientcd=O%27Neil%20%26%20Co, where the encoded ampersand cannot start a new parameter.
  return publicPage(`onboarding?${client}&company=${requestContext().projectId}`);
}

/** Tries both clipboard APIs: one needs no permission, the other works where the first is missing. */
async function copySelected(field: HTMLTextAreaElement): Promise<boolean> {
  field.focus();
  // The end is cut to the text's length, so the whole link is selected. It stays selected if
  // copying fails, which the message about copying it yourself relies on.
  field.setSelectionRange(0, 99_999);
  // This copies the current selection, so it must follow the two lines above. Its result is kept
  // for the case that the newer API fails.
  const isCopied = document.execCommand("copy");
  try {
    // Where navigator.clipboard is missing, reading writeText throws inside the try, so that case
    // ends in the catch just like a refused permission.
    await navigator.clipboard.writeText(field.value);
    return true;
  } catch (error) {
    console.log("Failed to copy: ", error);
    return isCopied;
  }
}

function Link({ onClose }: Pick<DialogProps, "onClose">) {
  const field = useRef<HTMLTextAreaElement>(null);
  // Empty until the first attempt; the status line has a minimum height, so the buttons do not
  // jump when the text arrives.
  const [result, setResult] = useState("");
  const copy = async () => {
    if (!field.current) return;
    const isCopied = await copySelected(field.current);
    setResult(
      isCopied
        ? text("share_copied", "URL Copied Successfully")
        : text("share_copyYourself", "Please copy the selected link yourself."),
    );
  };
  return (
    <>
      <div id="p1">
        <Textarea
          id="txtshareurl"
          ref={field}
          label={text("share_hint", "Copy and share this link with your team for registration")}
          description={text(
            "share_forWhom",
            "For people outside, such as customers: whoever joins by it can send praise only, under their own name. Employees join by an invite code (administrators find it under “{settings}”, “{codes}”), or are added or imported under “{users}”.",
            {
              settings: text("menu_configure", "Configure"),
              codes: text("menu_invite_codes", "Invite Codes"),
              users: text("menu_user_setup", "User Setup"),
            },
          )}
          value={createURL()}
          minRows={3}
          autosize
          readOnly
        />
      </div>
      <Text role="status" c="dimmed" size="sm" my="sm" mih="1.5em">
        {result}
      </Text>
      <FormButtons>
        <Button variant="default" onClick={onClose}>
          {text("default_close", "Close")}
        </Button>
        <Button onClick={copy} data-autofocus>
          {text("share_copy", "Copy")}
        </Button>
      </FormButtons>
    </>
  );
}

/**
 * The default export is what openDialog takes from the loaded module, and it supplies both props.
 */
export default function RegistrationLink({ opened, onClose }: DialogProps) {
  return (
    <DialogFrame
      id="share-company-url-model"
      title={text("share_title", "Registration URL")}
      opened={opened}
      onClose={onClose}
    >
      <Link onClose={onClose} />
    </DialogFrame>
  );
}
