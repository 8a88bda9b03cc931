import classes from "./reports.module.css";

interface Props {
  title: string;
  /** Without one the frame is not shown. */
  address: string | undefined;
  height: number;
  onLoad?(): void;
}

/** An address may come from anywhere: one that is a script must not reach a frame. */
export const isWebAddress = (address = "") => /^https?:\/\//i.test(address);

/** A new frame for each report, so that "back" does not walk through them. */
export const ReportFrame = ({ title, address, height, onLoad }: Props) =>
  isWebAddress(address) && (
    <iframe
      key={address}
      id="reportOutputIframe"
      className={classes.frame}
      src={address}
      {...{ title, height, onLoad }}
    />
  );
