import { text } from "../common/texts/labels";

/** In place of a form for accounts or passwords that another identity server manages. */
export const ManagedElsewhere = () => (
  <p id="managedElsewhere">
    {text(
      "credentials_managedElsewhere",
      "Your organization manages accounts and passwords. Please ask your administrator.",
    )}
  </p>
);
