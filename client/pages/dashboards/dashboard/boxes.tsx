/*
 * Draws what surrounds the charts of a dashboard: the heading with its boxes, a map in a frame,
 * and the daily cash report. The first two show only what they are given. DailyReport keeps a date
 * of its own and runs the report for it, once at mount and then by its buttons; the address that
 * comes back goes to the ReportFrame below.
 */
import { Button } from "@mantine/core";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import type { ConfigurePage } from "../../../../contract/dashboards";
import { orEmpty } from "../../../../contract/panels";
import { onShowMsgDialog } from "../../../common/screen/dialogs";
import { requestContext } from "../../../common/signed-in/user";
import { text, textUnlessEnglish } from "../../../common/texts/labels";
import { IsValidDate } from "../../../common/typed/validators";
import { AsyncButton } from "../../../parts/busy-button";
import { DateField } from "../../../parts/form/date-field";
import { Panel } from "../../../parts/list-page";
import { ReportFrame } from "../reports/report-frame";
import { runReport } from "../reports/run-report";
import classes from "./dashboard.module.css";
import { headerOf } from "./layout";

/** The page's own heading and its stat boxes. */
export function HeaderBoxes({ rows }: { rows: ConfigurePage[] }) {
  const { heading, boxes } = headerOf(rows);
  if (!heading && boxes.length === 0) return null;
  // Each value becomes a mail link; an empty one leaves its `dd` empty, so that every label keeps
  // its partner.
  return (
    <section id="headerDivTitles" className={classes.header}>
      {heading && <h2 id="PHDR">{heading}:</h2>}
      <dl>
        {boxes.map(({ titleCode, titleDisplay, titleValue }) => (
          <div key={titleCode}>
            <dt>{titleDisplay}</dt>
            <dd>{orEmpty(titleValue) && <a href={`mailto:${titleValue}`}>{titleValue}</a>}</dd>
          </div>
        ))}
      </dl>
    </section>
  );
}

interface MapProps {
  title: string;
  /**
   * The page to load from the geoHtml folder. The board passes the first group's, or "" without
   * groups.
   */
  htmlName: string;
  projectId: string;
}

/** The session's project stays the same when another is chosen here, so the frame tells the map which is meant. */
export const MapBox = ({ title, htmlName, projectId }: MapProps) => (
  <Panel title={title} foldable>
    <iframe
      id="geoFrame"
      name="geoFrame"
      title={title}
      className={classes.map}
      src={`../ZuvErivozApplication/geoHtml/${htmlName}`}
      data-project-id={projectId}
    />
  </Panel>
);

/** Runs at once for the input bar's last day. */
export function DailyReport({ projectId, firstDate = "" }: { projectId: string; firstDate?: string }) {
  // Takes `firstDate` at mount only; after that the date is the reader's own.
  const [date, setDate] = useState(firstDate);
  const [address, setAddress] = useState<string>();
  // The day of the latest "H" run. It is a ref because a run that has waited for its answer still
  // sees the `date` it began with, and needs the newer one to compare.
  const requestedDate = useRef(date);

  async function getReportFileName(exportType: "H" | "X") {
    // Ends the run before anything is requested, so the report already shown stays.
    if (!IsValidDate(date)) return void onShowMsgDialog(text("default_validdob", "Please Enter Valid Date."));
    // An export leaves this alone: whoever asks for 03/01/2026, then picks 03/02/2026 and exports
    // it, still gets the awaited report of 03/01/2026.
    if (exportType === "H") requestedDate.current = date;
    const { clientId, userId } = requestContext();
    // Both kinds send the same values; only the template's name differs, with "_Export" for "X".
    const shown = await runReport({
      exportType,
      reportXMLName: `rpt_Fernquist_DailyCashReport${exportType === "H" ? "" : "_Export"}.jrxml`,
      name: "Fernquist_DailyCashReport",
      values: {
        pProjectId: Number(projectId),
        pClientId: clientId,
        pUserId: userId,
        pTransactionDate: date,
        pCompanyName: "",
      },
    });
    // Drops an answer that was overtaken: if 03/02/2026 was requested while 03/01/2026 was
    // loading, the slower answer for 03/01/2026 no longer matches and does not replace the newer
    // report.
    if (shown && requestedDate.current === date) setAddress(shown);
  }
  // An empty date skips the first run, which would otherwise greet the reader with the dialog
  // about invalid dates. As an effect event it reads `date` without being a dependency, so editing
  // the field starts no run.
  const start = useEffectEvent(() => void (date && getReportFileName("H")));
  useEffect(() => start(), []);
  return (
    <Panel id="ireportDiv" title="Daily Cash Report">
      <div className={classes.daily}>
        <DateField
          keepsFaults
          id="transactionDate"
          label="Transaction Date"
          value={date}
          onChange={setDate}
        />
        <Button onClick={() => getReportFileName("H")}>{text("chart_apply", "Go")}</Button>
        <AsyncButton variant="default" onClick={() => getReportFileName("X")}>
          {textUnlessEnglish("default_pexp", "Export")}
        </AsyncButton>
      </div>
      <ReportFrame title="Daily Cash Report" address={address} height={500} />
    </Panel>
  );
}
