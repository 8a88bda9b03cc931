/*
 * Shows the profile of one party to a claim, its score and the alert history. The claim id comes
 * from the session, and so may the party; without a party there, the page offers a list to choose
 * from. Claim id and party go into one request, whose answer feeds all the tables. Choosing
 * another party changes the request and, with it, what is shown.
 */
import { NativeSelect } from "@mantine/core";
import { useState } from "react";
import type { Answer } from "../../../contract/subjects";
import { useService } from "../../common/request/use-service";
import { contextAsTexts } from "../../common/signed-in/user";
import { session } from "../../common/stores";
import { openInnerPage } from "../../frame/inner-page";
import { listedOptions } from "../../parts/form/options";
import { type Column, DataGrid } from "../../parts/grid";
import { ListPage, Panel } from "../../parts/list-page";
import { Loaded } from "../../parts/loaded";
import { EmptyState } from "../../parts/note";
import { ClaimParty, type Party } from "./claim-party";
import classes from "./customers.module.css";
import { editionTexts } from "./page-parts";

const root = "restDrumoMatrelWsUrl";
/**
 * The claim list is optional in the answer, so Required removes the undefined before the type of
 * its entries is taken.
 */
type Claim = Required<Answer<typeof root, "getMatrelProfileData">>["claimDataList"][number];

/**
 * For the score table, which has one row at most and so nothing to sort or to turn pages for. The
 * const assertion keeps both values as the literal false, not as boolean.
 */
const plainTable = { pageSize: false, sortable: false } as const;
const texts = { empty: "No Data Available" };
const scoreColumns: Column<Party>[] = [
  { header: "Submodel", value: (row) => row.subModel },
  { header: "Current Score", value: (row) => row.score, stays: true },
];
const claimColumns: Column<Claim>[] = [
  { header: "Claim ID", value: (row) => row.claimId, minWidth: 90 },
  { header: "Role", value: (row) => row.role, minWidth: 100 },
  { header: "Score", value: (row) => row.score, minWidth: 70 },
  {
    header: "Date",
    // The date is compared as a number of milliseconds while the cell shows the text as it came.
    // As texts, "12/01/2020" would come after "01/05/2021", although it is the earlier day.
    value: (row) => Date.parse(row.serviceDate),
    cell: (row) => row.serviceDate,
    minWidth: 100,
  },
  { header: "Key Features", value: (row) => row.keyFeatures, sortable: false, stays: true, minWidth: 170 },
];

/**
 * The keys are the codes that go into the request as profilePage; the values are what the list
 * shows.
 */
const parties = listedOptions({
  PATIENT: "Patient",
  PROVIDER: "Provider",
  INSURED: "Insured",
  OTHER: "Other Insured",
});

function ClaimProfile() {
  // The request needs a claim id in any case, so "-1" stands in when the session holds none.
  const claimDataId = session.get("claimDataId") ?? "-1";
  // Kept apart from the state below, because it also decides whether the list of parties appears.
  // A party handed over by the session hides the list and so stays fixed; otherwise the page
  // starts with "PATIENT".
  const handedOver = session.get("profilePage");
  const [profilePage, setProfilePage] = useState(handedOver ?? "PATIENT");
  const query = useService(
    root,
    "getMatrelProfileData",
    { ...contextAsTexts(), claimDataId, profilePage },
    { empty: [201], texts: editionTexts },
  );
  // The profile may be missing from the answer, and so may the claims. The profile panel then
  // shows the empty text, the score table gets no rows, and the claim list falls back to an empty
  // array. The score table has no data of its own: its single row is the party itself.
  return (
    <ListPage title="Customer Profile" breadcrumb={["Sornet", "Customer Profile"]}>
      {!handedOver && (
        <NativeSelect
          label="Party"
          maw={260}
          data={parties}
          value={profilePage}
          onChange={(event) => setProfilePage(event.currentTarget.value)}
        />
      )}
      <Loaded query={query}>
        {({ matrelProfileData: party, claimDataList = [] }) => (
          <>
            <div className={classes.wideAndNarrow}>
              <Panel id="customerProfileTableDiv" title="Profile">
                {party ? (
                  <ClaimParty code={profilePage} party={party} />
                ) : (
                  <EmptyState>{texts.empty}</EmptyState>
                )}
              </Panel>
              <Panel title="Drumo Detection Score">
                <DataGrid
                  {...plainTable}
                  id="DrumoDetectionScore"
                  label="Drumo Detection Score"
                  rows={party ? [party] : []}
                  columns={scoreColumns}
                  texts={texts}
                />
              </Panel>
            </div>
            <Panel id="claimDataDiv" title="Alert History">
              <DataGrid
                id="claimDataTable"
                label="Alert History"
                rows={claimDataList}
                pageSize={2}
                columns={claimColumns}
                texts={texts}
              />
            </Panel>
            <div className={classes.halves}>
              <Panel title="Graph 1">{null}</Panel>
              <Panel title="Graph 2">{null}</Panel>
            </div>
          </>
        )}
      </Loaded>
    </ListPage>
  );
}

openInnerPage(<ClaimProfile />, "Orvix - Customer Profile");
