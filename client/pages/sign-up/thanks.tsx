/*
 * Draws the closing view of a registration, for an account that is ready or one that still waits
 * for its mailed link. The caller says which by awaitsLink, which picks the icon and decides
 * whether the address and the instructions appear.
 */
import { Button } from "@mantine/core";
import { IconCircleCheck, IconMailForward } from "@tabler/icons-react";
import type { ReactNode } from "react";
import { text } from "../../common/texts/labels";
import { openEntryPage } from "../credentials/shared";
import { say } from "./texts";

/** The key under which the form hands the address on. */
export const linkMailedTo = "linkMailedTo";

interface Props {
  title: ReactNode;
  /** The account opens by the mailed link. */
  awaitsLink: boolean;
  /** Where that went: a typing error shows here alone. */
  address?: string;
  /**
   * A text name for say, not a kind of button: both lead to the entry page.
   */
  button: "login" | "signIn";
  isStakeholder: boolean;
  children?: ReactNode;
}

/**
 * An address without awaitsLink is not shown, while awaitsLink without an address still gives the
 * instructions.
 */
export function Thanks({ title, awaitsLink, address, button, isStakeholder, children }: Props) {
  const Icon = awaitsLink ? IconMailForward : IconCircleCheck;
  return (
    <div className="entry-thanks" role="status">
      <Icon size={64} stroke={1.5} aria-hidden />
      <h2>{title}</h2>
      {children}
      {awaitsLink && address && <strong>{address}</strong>}
      {awaitsLink && (
        <p>
          {text(
            "signUp_linkMailed",
            "We have emailed you a link. Open it within 24 hours to activate your account, then sign in.",
          )}
        </p>
      )}
      {isStakeholder && (
        <p>
          {text(
            "people_welcomeReporter",
            "You will find the answers to what you report under “Messages”. You will not get an email about them.",
          )}
        </p>
      )}
      <Button size="md" miw={160} data-button-name="indexPageloginButton" onClick={openEntryPage}>
        {say(button)}
      </Button>
    </div>
  );
}

/**
 * A function, so that the text is looked up when the view is drawn and not when the module loads.
 */
export const thanksText = () =>
  text("signUp_thanks", "Thank you for registering with {name}", { name: "Quorvane" });
