/*
 * A button with a left arrow; where it leads is up to its caller.
 */
import { Button } from "@mantine/core";
import { IconArrowLeft } from "@tabler/icons-react";

export const BackButton = ({ onClick }: { onClick(): void }) => (
  <Button variant="default" leftSection={<IconArrowLeft size={18} />} onClick={onClick}>
    Back
  </Button>
);
