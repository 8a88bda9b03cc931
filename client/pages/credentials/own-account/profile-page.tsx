/*
 * Holds what the own-account pages share: their frame, the way back to the profile and the warning
 * about an unconfirmed address.
 */
import { Button } from "@mantine/core";
import type { ReactNode } from "react";
import { text } from "../../../common/texts/labels";
import { ListPage } from "../../../parts/list-page";
import type { Profile } from "./profile";
import classes from "./profile.module.css";

/** The pages of the own account are one narrow column. */
export const ProfilePage = ({
  title,
  titleId,
  children,
}: {
  title: string;
  titleId: string;
  children: ReactNode;
}) => (
  <div className={classes.page}>
    <ListPage title={title} titleId={titleId}>
      {children}
    </ListPage>
  </div>
);

/**
 * A plain link, so leaving through it saves nothing.
 */
export const BackToProfile = () => (
  <Button variant="default" component="a" href="account-page">
    {text("back_new", "Back")}
  </Button>
);

/**
 * Only chooses the wording, by whether the account has a password. Callers must check
 * isEmailProved themselves before showing it.
 */
export const notConfirmed = ({ hasPassword }: Pick<Profile, "hasPassword">) =>
  hasPassword
    ? text(
        "credentials_notConfirmed",
        "This address is not confirmed yet. If you forget your password before you confirm it, you can no longer open your earlier reports.",
      )
    : text(
        "credentials_notConfirmedElsewhere",
        "This address is not confirmed yet. Until it is, you cannot sign in with it.",
      );
