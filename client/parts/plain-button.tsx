import { Button, type ButtonProps } from "@mantine/core";
import classes from "./long-label.module.css";

interface Props extends ButtonProps {
  id?: string;
  onClick(): unknown;
}

/** A button without a frame: its words begin and end where those around it do. */
export const PlainButton = (props: Props) => (
  <Button className={classes.wraps} variant="subtle" px={8} mx={-8} ta="start" {...props} />
);
