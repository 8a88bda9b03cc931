import { lazy, Suspense } from "react";
import { isMobileDevice } from "../../common/phone";
import { isApplication } from "../../common/stores";
import { manualPath } from "../../frame/help/manual";
import { openHelpPage } from "./open-help-page";
import classes from "./pdf-help-guide.module.css";

const ManualText = lazy(() => import("./manual-text"));

const address = `../${manualPath}`;

/** Phones show no PDF in a frame, or only its first page, and an A4 page is illegible in a narrow window. */
const showsPdf = navigator.pdfViewerEnabled && !isMobileDevice() && innerWidth >= 768;

const Manual = () => (
  <div className={classes.manual} lang="en">
    <header>
      <h1>User Guide</h1>
      {!isApplication && (
        <a href={address} target="_blank" rel="noreferrer">
          Open the manual (PDF)
        </a>
      )}
    </header>
    {showsPdf ? (
      <iframe id="user-guide-pdf" title="Clamoro Help Guide pdf" src={address} />
    ) : (
      <Suspense fallback={<div aria-busy="true" />}>
        <ManualText />
      </Suspense>
    )}
  </div>
);

openHelpPage(<Manual />, "PDF Help Guide");
