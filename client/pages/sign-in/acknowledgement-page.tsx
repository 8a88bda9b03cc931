/*
 * Shows the thanks for registering together with a language menu. When first shown it loads the
 * texts and then tries the sign-in from the portal, which gets a callback that leads to the
 * landing page.
 */
import { Button } from "@mantine/core";
import { IconMoodSmile } from "@tabler/icons-react";
import { useEffect } from "react";
import { text } from "../../common/labels";
import { isMobileDevice } from "../../common/phone";
import { rememberName } from "../../common/remembered-name";
import { EntryFrame } from "./entry-frame";
import { LanguageMenu } from "./language-menu";
import { signInFromPortal } from "./portal-sign-in";
import { keepPosition } from "./position";
import { useLanguages } from "./use-languages";

/**
 * Kept outside the component so that it outlives a remount. The effect also runs again when the
 * language changes, and without this flag each run would start another portal sign-in.
 */
let hasStarted = false;

/** Thanks a new member; the activation link is on its way. The HR portal may send people here too. */
export function AcknowledgementPage() {
  const { languageId, languages, loadTexts, changeLanguage } = useLanguages();
  useEffect(() => {
    if (hasStarted) return;
    hasStarted = true;
    if (isMobileDevice()) keepPosition();
    const land = () => location.assign("pages/landing");
    // The sign-in waits for the texts and does not start if loading them fails. It uses the
    // language of the first run.
    void loadTexts().then(() => signInFromPortal({ languageId, land, isOlder: true }));
  }, [languageId, loadTexts]);

  const toEntryPage = () => {
    rememberName("", false);
    location.assign("index");
  };
  return (
    <EntryFrame>
      <div className="entry-thanks">
        <IconMoodSmile size={64} stroke={1.5} aria-hidden />
        <h2>{text("registered_thanks", "Thank you for registering!")}</h2>
        <p>{text("registered_welcome", "Welcome")}</p>
        <p>
          {text("registered_linkSent", "Link has been sent to your registered email id,")}
          <br />
          {text("registered_followLink", "please click on the link in order to activate your account.")}
        </p>
        <Button size="md" onClick={toEntryPage}>
          {text("default_ok", "OK")}
        </Button>
      </div>
      <LanguageMenu languages={languages} languageId={languageId} onChoose={changeLanguage} />
    </EntryFrame>
  );
}
