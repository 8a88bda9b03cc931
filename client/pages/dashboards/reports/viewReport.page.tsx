/*
 * Shows a list of custom reports and opens the chosen one in a frame. No run is requested here:
 * the `reportPage` of the choice is itself the frame's address. `chosen` follows the list, while
 * `shown` changes only on Go, so another choice leaves the present report in view until then. Go
 * also marks the button as busy, and the frame's load event ends that.
 */
import { NativeSelect, Select } from "@mantine/core";
import { useState } from "react";
import { useService } from "../../../common/request/use-service";
import { currentUser, isAdminUser, isManagerLoggedIn, signedInUser } from "../../../common/signed-in/user";
import { text } from "../../../common/texts/labels";
import { openInnerPage } from "../../../frame/inner-page";
import { BusyButton } from "../../../parts/busy-button";
import { option, toOptions } from "../../../parts/form/options";
import { ListPage, Panel } from "../../../parts/list-page";
import { QueryError } from "../../../parts/not-loaded";
import { ReportFrame } from "./report-frame";
import classes from "./reports.module.css";

function CustomReports() {
  const { clientId, clientName, userId } = currentUser();
  // An admin's list comes from an operation of its own, but the body is the same for both.
  const list = useService(
    "restReportWsUrl",
    isAdminUser() ? "getReportListByClientId" : "getReportListData",
    { active: "Y", parentReportId: -1, reportId: -1, clientId, projectId: -1, userId },
  );
  // The empty string stands for no choice. `Select` works with null for that, so the value is
  // converted on the way in and out.
  const [chosen, setChosen] = useState("");
  const [isMissing, setMissing] = useState(false);
  // `run` rises with each Go and is the key of the frame. Going to the same report twice, say from
  // run 1 to run 2, thus builds a new frame that loads again. With the address alone nothing would
  // change, no load event would come, and the button would stay busy.
  const [shown, setShown] = useState({ address: "", run: 0 });
  const [isLoading, setLoading] = useState(false);
  const go = () => {
    // Set on each Go, so the error appears only after an attempt without a choice. The field also
    // tests `chosen`, which makes the error vanish as soon as a report is picked.
    setMissing(!chosen);
    if (!chosen) return;
    setLoading(true);
    setShown({ address: chosen, run: shown.run + 1 });
  };
  return (
    <ListPage title={text("menu_custom_reports", "Custom Reports")}>
      <Panel>
        <div className={classes.choice}>
          {isAdminUser() && (
            <div id="clientDiv">
              <NativeSelect
                id="clientId"
                label={text("default_client", "Client")}
                data={[option(clientId, clientName || text("report_yourClient", "Your client"))]}
                disabled
              />
            </div>
          )}
          <Select
            id="reportList"
            label={text("report_name", "Report Name")}
            placeholder={text("default_selectcombo", "Select")}
            searchable
            clearable
            nothingFoundMessage={text("default_norecordsfount", "No Records Found")}
            data={toOptions(list.data?.reportList, ({ reportPage, name }) => [reportPage, name])}
            value={chosen || null}
            onChange={(value) => setChosen(value ?? "")}
            error={isMissing && !chosen && text("report_missing", "Please select report.")}
            errorProps={{ id: "reportError", role: "alert" }}
          />
          <BusyButton id="showReportBtn" isBusy={isLoading} onClick={go}>
            {text("chart_apply", "Go")}
          </BusyButton>
        </div>
        <QueryError of={list} />
      </Panel>
      {shown.address && (
        <Panel>
          <ReportFrame
            key={shown.run}
            title={text("report_output", "Report Output")}
            address={shown.address}
            height={550}
            onLoad={() => setLoading(false)}
          />
        </Panel>
      )}
    </ListPage>
  );
}

// A signed-in user who is neither admin nor manager is sent away before anything is drawn.
// `replace` leaves no history entry, so "back" does not return here and redirect again.
if (signedInUser() && !isAdminUser() && !isManagerLoggedIn()) location.replace("page-not-found");
else openInnerPage(<CustomReports />, text("menu_custom_reports", "Custom Reports"));
