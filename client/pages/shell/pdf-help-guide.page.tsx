import { manualPath } from "../../frame/help/manual";
import { openHelpPage } from "./open-help-page";
import classes from "./pdf-help-guide.module.css";

const address = `../${manualPath}`;

const Manual = () => (
  <div className={classes.manual} lang="en">
    <header>
      <h1>User Guide</h1>
      {/* The browsers of phones show no PDF inside a frame. */}
      <a href={address} target="_blank" rel="noreferrer">
        Open the manual (PDF)
      </a>
    </header>
    <iframe id="user-guide-pdf" title="Clamoro Help Guide pdf" src={address} />
  </div>
);

openHelpPage(<Manual />, "PDF Help Guide");
