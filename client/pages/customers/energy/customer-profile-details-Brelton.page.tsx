/*
 * Shows the energy profile of a customer found through a search dialog, which is open when the
 * page starts. EnergyProfile holds the shared state: the customer id, the days of the daily charts
 * and whether the dialog is open. The days are offered by a request of their own and must have
 * arrived before a customer is accepted. Id and days then go to Profile, which requests the
 * details and hands them to the boxes and charts. The layout of the project sets the headings of
 * the daily charts and is passed to the search.
 */
import { Button } from "@mantine/core";
import { IconSearch } from "@tabler/icons-react";
import { useState } from "react";
import { asOperation } from "../../../common/request/answer-texts";
import { useService } from "../../../common/request/use-service";
import { onShowMsgDialog } from "../../../common/screen/dialogs";
import { requestContext } from "../../../common/signed-in/user";
import { openInnerPage } from "../../../frame/inner-page";
import { namedByMenu } from "../../../frame/side-menu-entries";
import { type Detail, DetailList } from "../../../parts/detail-list";
import { ListPage, Panel } from "../../../parts/list-page";
import { Loaded } from "../../../parts/loaded";
import { QueryError } from "../../../parts/not-loaded";
import classes from "../customers.module.css";
import { inTwoBoxes, layoutOf } from "./layouts";
import { Analysis, DailyShapes, SeasonalShapes } from "./load-shapes";
import { EnergySearch } from "./search-dialog";

const root = "restBqCustomerProfileWsUrl";
/** The customer id before one is chosen. */
const nobody = -1;
/**
 * Makes details with a label and an empty value, so that the boxes show their captions before a
 * customer is chosen.
 */
const unfilled = (...labels: string[]) => labels.map((label): Detail => [label, ""]);

/**
 * The labels of a loaded profile come from the answer itself; the fixed ones serve only where
 * there is nothing to show. With no list at all, both boxes get fixed labels.
 */
function PersonalDetails({ list }: { list?: { columnName: string; columnValue: string }[] }) {
  const [left, right] = inTwoBoxes(
    (list ?? []).map((entry): Detail => [entry.columnName, entry.columnValue]),
  );
  return (
    <div className={classes.halves}>
      <Panel id="leftDivContentID">
        <DetailList details={list ? left : unfilled("Id", "First Name:", "Last Name:", "Email", "Address")} />
      </Panel>
      <Panel id="rightDivContentID">
        <DetailList
          details={
            list?.length
              ? right
              : unfilled("Plan Offer Type:", "Rate:", "Cust Segment:", "PMI Score:", "DW Status")
          }
        />
      </Panel>
    </div>
  );
}

/**
 * The days belong to the parent, so they outlast a change of customer.
 */
interface ProfileProps {
  poiId: number;
  days: string[];
  headings: string[];
  onChangeDay(position: number, day: string): void;
}

function Profile({ poiId, days, headings, onChangeDay }: ProfileProps) {
  // The array becomes four named dates, as the request wants each under its own key. A missing day
  // turns into "".
  const [dailyShapeDate1 = "", dailyShapeDate2 = "", dailyShapeDate3 = "", dailyShapeDate4 = ""] = days;
  const dates = { dailyShapeDate1, dailyShapeDate2, dailyShapeDate3, dailyShapeDate4 };
  // Before a customer is chosen there is no body. With keepPrevious the earlier answer may remain
  // in query.data while one for other days loads, which is why the daily charts below look at
  // isLoading too.
  const query = useService(
    root,
    "getBqCustomerProfileDetails",
    poiId === nobody ? undefined : { poiId: String(poiId), ...dates, month: "8", year: "2013" },
    { empty: [200, 201], keepPrevious: true, ...asOperation() },
  );
  // Without an answer, or with one that names no season, the list is empty and the seasonal charts
  // are left out.
  const seasons = query.data?.season ?? [];
  return (
    <>
      {poiId === nobody ? (
        <PersonalDetails />
      ) : (
        <Loaded query={query}>{({ personalDetails }) => <PersonalDetails list={personalDetails} />}</Loaded>
      )}
      <DailyShapes
        headings={headings}
        days={days}
        // A chart must never stand under another day than its own.
        shapes={query.isLoading ? undefined : query.data?.dailyLoadShape}
        onChange={onChangeDay}
      />
      {seasons.length > 0 && <SeasonalShapes shapes={seasons} />}
    </>
  );
}

function EnergyProfile() {
  const { projectId } = requestContext();
  const layout = layoutOf(projectId);
  const offered = useService(root, "getDates", { projectId: Number(projectId) }, asOperation("loadDates"));
  // Until the dates arrive each is "", which loadCustomerProfile recognises as not loaded yet.
  const { date1 = "", date2 = "", date3 = "", date4 = "" } = offered.data?.dateResult ?? {};
  // Stays undefined until the user changes a day; up to then the offered days apply, even if they
  // arrive late. As a starting value of the state they would be fixed at four empty texts.
  const [picked, setPicked] = useState<string[]>();
  const days = picked ?? [date1, date2, date3, date4];
  const [poiId, setPoiId] = useState(nobody);
  const [isSearching, setSearching] = useState(true);
  // One known day is enough to go on. With none, a message appears and both the customer and the
  // dialog stay as they are.
  const loadCustomerProfile = (id: number) => {
    if (!days.some(Boolean)) return void onShowMsgDialog("Daily Shape Date's are loading..");
    setPoiId(id);
    setSearching(false);
  };
  const searchButton = (
    <Button leftSection={<IconSearch size={18} />} onClick={() => setSearching(true)}>
      Search
    </Button>
  );
  // The key makes React build a new Profile for each customer, so that the answer kept from one
  // customer cannot show under another. A changed day replaces one entry in a copy of all the
  // days: position 1 of a, b, c, d gives a, x, c, d, and from then on the picked days count
  // instead of the offered ones.
  return (
    <ListPage {...namedByMenu("Customer Profile")} actions={searchButton}>
      <QueryError of={offered} />
      <Profile
        key={poiId}
        poiId={poiId}
        days={days}
        headings={layout.dailyHeadings}
        onChangeDay={(position, day) => setPicked(days.map((old, i) => (i === position ? day : old)))}
      />
      <Analysis id="dvHistoricalAnalysis" poiId={poiId} firstMonth="8" />
      <Analysis id="dvPredictiveAnalysis" poiId={poiId} firstMonth="12" />
      <EnergySearch
        layout={layout}
        opened={isSearching}
        onClose={() => setSearching(false)}
        onChoose={loadCustomerProfile}
      />
    </ListPage>
  );
}

openInnerPage(<EnergyProfile />, "Orvix - Customer Profile");
