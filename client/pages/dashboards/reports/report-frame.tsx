import classes from "./reports.module.css";

interface Props {
  title: string;
  /** Without one the frame is not shown. */
  address: string | undefined;
  height: number;
  onLoad?(): void;
}

/** A new frame for each report, so that "back" does not walk through them. */
export const ReportFrame = ({ title, address, height, onLoad }: Props) =>
  address && (
    <iframe
      key={address}
      id="reportOutputIframe"
      className={classes.frame}
      src={address}
      {...{ title, height, onLoad }}
    />
  );
