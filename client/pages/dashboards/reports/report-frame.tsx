import { useLayoutEffect, useRef, useState } from "react";
import classes from "./reports.module.css";

interface Props {
  title: string;
  /** Without one the frame is not shown. */
  address: string | undefined;
  height: number;
  onLoad?(): void;
}

/** Scripts that are put in as markup never run. */
function WholeReport({ markup }: { markup: string }) {
  const place = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const root = place.current?.shadowRoot ?? place.current?.attachShadow({ mode: "open" });
    if (root) root.innerHTML = markup;
  }, [markup]);
  return <div ref={place} className={classes.whole} />;
}

/** On paper and on a phone a frame would end amid the report, so there a copy of it stands in its place. */
function FrameWithCopy({ title, address, height, onLoad }: Props) {
  const [markup, setMarkup] = useState("");
  return (
    <>
      <iframe
        id="reportOutputIframe"
        className={classes.frame}
        src={address}
        title={title}
        height={height}
        onLoad={({ currentTarget: { contentDocument: report } }) => {
          // A PDF has a viewer of its own, and other sites keep their reports to themselves.
          if (report?.contentType === "text/html") setMarkup(report.documentElement.innerHTML);
          onLoad?.();
        }}
      />
      {markup && <WholeReport markup={markup} />}
    </>
  );
}

/** A new frame for each report, so that "back" does not walk through them. */
export const ReportFrame = (props: Props) =>
  props.address && <FrameWithCopy key={props.address} {...props} />;
