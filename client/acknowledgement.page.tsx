/*
 * Thanks somebody who has just registered and offers a single way on, the OK button. Loading the
 * module hands the component to openFirstStep; the button then runs toEntryPage, which leaves for
 * the index page.
 */
import { Button } from "@mantine/core";
import { IconMoodSmile } from "@tabler/icons-react";
import { leaveFor } from "./common/screen/busy";
import { text } from "./common/texts/labels";
import { openFirstStep } from "./pages/credentials/steps/visitor-page";
import { rememberName } from "./pages/sign-in/remembered-name";

/**
 * The name is replaced by an empty one first, because leaving the page may end its scripts.
 */
function toEntryPage() {
  rememberName("", false);
  leaveFor("index");
}

/** Thanks a new member; the activation link is on its way. */
const Acknowledgement = () => (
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
);

openFirstStep(Acknowledgement);
