import { Button, type ButtonProps, type ElementProps } from "@mantine/core";
import { IconArrowLeft } from "@tabler/icons-react";
import type { ReactNode } from "react";
import { topPage } from "../../../common/navigation/top-page";
import { text } from "../../../common/texts/labels";
import classes from "./credentials.module.css";

interface Props {
  id?: string;
  title: string;
  titleId?: string;
  /** Draws the back arrow. */
  onBack?(): void;
  back?: { id: string; label: string };
  /** Runs for the submit button and for Enter in a field. */
  onSubmit?(): unknown;
  children: ReactNode;
}

/** One form of the pages before sign-in: heading, fields, buttons. */
export function Step({ id, title, titleId, onBack, back, onSubmit, children }: Props) {
  const backLabel = back?.label ?? text("default_back", "back");
  return (
    <form
      id={id}
      className={classes.step}
      noValidate
      onSubmit={(event) => {
        event.preventDefault();
        void onSubmit?.();
      }}
    >
      <div className={classes.heading}>
        {onBack && (
          <button
            id={back?.id}
            type="button"
            className={classes.back}
            title={backLabel}
            aria-label={backLabel}
            onClick={onBack}
          >
            <IconArrowLeft size={24} />
          </button>
        )}
        <h2 id={titleId}>{title}</h2>
      </div>
      {children}
    </form>
  );
}

interface Buttons extends ButtonProps, ElementProps<"button", keyof ButtonProps> {
  /** The label of the button that sends the form. It stands last, and takes the room that is left. */
  main: string;
}

export const StepButtons = ({ main, children, ...button }: Buttons) => (
  <div className={classes.buttons}>
    {children}
    <Button type="submit" size="md" {...button}>
      {main}
    </Button>
  </div>
);

/** Whoever enters a code confirms the mailbox to which it went. */
export const CodeOfOther = () => (
  <p>
    {text(
      "credentials_codeOfOther",
      "Never enter a code that somebody else gives you, not even an administrator.",
    )}
  </p>
);

export const BackToLogin = () => (
  <p className={classes.aside}>
    <a href={topPage("index")} data-button-name="indexPageloginButton">
      {text("default_backtologin", "Back to Login")}
    </a>
  </p>
);

export const HaveAccount = ({
  question = text("credentials_haveAccount", "Already have an account?"),
  link = text("login_loginbutton", "Login"),
}) => (
  <p className={classes.aside}>
    {question}{" "}
    <a href={topPage("index")} data-button-name="indexPageloginButton">
      {link}
    </a>
  </p>
);

/** On a phone the button that was pressed may stand a screen below the field. */
function bringIntoView(message: HTMLElement | null) {
  message?.closest(".mantine-InputWrapper-root")?.scrollIntoView({ block: "nearest" });
}

/** For a field's `error`: the message in an element that is found by this class and id. */
export const fieldMessage = (name: string, message: string | undefined | false, className = name) =>
  message ? (
    <span ref={bringIntoView} id={name} className={className} role="alert">
      {message}
    </span>
  ) : undefined;

/** Names, addresses and answers must arrive as typed, whatever a phone's keyboard thinks of them. */
export const asTyped = { autoCapitalize: "none", autoCorrect: "off", spellCheck: false } as const;
