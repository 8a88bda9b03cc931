import { Button, type ButtonProps } from "@mantine/core";

interface Props extends ButtonProps {
  id?: string;
  onClick(): unknown;
}

/** A button without a frame: its words begin and end where those around it do. */
export const PlainButton = (props: Props) => <Button variant="subtle" px={8} mx={-8} {...props} />;
