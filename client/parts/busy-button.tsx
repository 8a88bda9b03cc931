import { Button, type ButtonProps, Loader } from "@mantine/core";
import { useState } from "react";

interface Props extends Omit<ButtonProps, "leftSection" | "loading"> {
  id?: string;
  onClick(): unknown;
}

/** Shows a spinner and takes no click while it is busy. */
export const BusyButton = ({ isBusy, onClick, ...props }: Props & { isBusy: boolean }) => (
  // Not `loading`: that disables the button, which would lose the focus.
  <Button
    {...props}
    aria-disabled={isBusy}
    leftSection={isBusy && <Loader size={16} color="currentColor" />}
    onClick={() => isBusy || onClick()}
  />
);

/** Is busy until its action has ended. */
export function AsyncButton({ onClick, ...props }: Props) {
  const [isBusy, setBusy] = useState(false);
  const run = async () => {
    setBusy(true);
    try {
      await onClick();
    } finally {
      setBusy(false);
    }
  };
  return <BusyButton {...props} isBusy={isBusy} onClick={run} />;
}
