import { Button, type ButtonProps, Loader } from "@mantine/core";
import { useState } from "react";

interface Props extends Omit<ButtonProps, "leftSection"> {
  id?: string;
  onClick(): unknown;
}

/** Shows a spinner and takes no second click until its action has ended. */
export function AsyncButton({ onClick, ...props }: Props) {
  const [isRunning, setRunning] = useState(false);
  const run = async () => {
    if (isRunning) return;
    setRunning(true);
    try {
      await onClick();
    } finally {
      setRunning(false);
    }
  };
  // Not `loading`: that disables the button, which would lose the focus.
  return (
    <Button
      {...props}
      aria-disabled={isRunning}
      leftSection={isRunning && <Loader size={16} color="currentColor" />}
      onClick={run}
    />
  );
}
