import { Button } from "@mantine/core";
import { IconSearch } from "@tabler/icons-react";
import { useState } from "react";
import { asOperation } from "../../../common/request/answer-texts";
import { useSearch } from "../../../common/request/use-search";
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
const unfilled = (...labels: string[]) => labels.map((label): Detail => [label, ""]);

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

function useEnergyProfile(projectId: string) {
  const offered = useService(root, "getDates", { projectId: Number(projectId) }, asOperation("loadDates"));
  // While another day loads, the rest stays in place; another customer's data never does.
  const [keepPrevious, setKeepPrevious] = useState(false);
  const profile = useSearch(root, "getBqCustomerProfileDetails", { ...asOperation(), keepPrevious });
  const [picked, setPicked] = useState<string[]>();
  const [poiId, setPoiId] = useState(-1);
  const { date1 = "", date2 = "", date3 = "", date4 = "" } = offered.data?.dateResult ?? {};
  const days = picked ?? [date1, date2, date3, date4];
  const load = (id: number, [first = "", second = "", third = "", fourth = ""]: string[]) =>
    profile.send({
      poiId: String(id),
      dailyShapeDate1: first,
      dailyShapeDate2: second,
      dailyShapeDate3: third,
      dailyShapeDate4: fourth,
      month: "8",
      year: "2013",
    });
  return {
    offered,
    query: profile.query,
    poiId,
    days,
    /** False while there is no day to show. */
    choose(id: number) {
      setPoiId(id);
      setKeepPrevious(false);
      if (days.some(Boolean)) load(id, days);
      return days.some(Boolean);
    },
    // A chart must never stand under another day than its own.
    changeDay(position: number, day: string) {
      const changed = days.map((old, i) => (i === position ? day : old));
      setPicked(changed);
      setKeepPrevious(true);
      if (profile.key) load(poiId, changed);
    },
  };
}

function EnergyProfile() {
  const { projectId } = requestContext();
  const layout = layoutOf(projectId);
  const { offered, query, poiId, days, choose, changeDay } = useEnergyProfile(projectId);
  const [isSearching, setSearching] = useState(true);
  const loadCustomerProfile = (id: number) =>
    choose(id) ? setSearching(false) : onShowMsgDialog("Daily Shape Date's are loading..");
  const searchButton = (
    <Button leftSection={<IconSearch size={18} />} onClick={() => setSearching(true)}>
      Search
    </Button>
  );
  const seasons = query.data?.season ?? [];
  return (
    <ListPage {...namedByMenu("Customer Profile")} actions={searchButton}>
      <QueryError of={offered} />
      {query.data || query.error || query.isLoading ? (
        <Loaded query={query}>{({ personalDetails }) => <PersonalDetails list={personalDetails} />}</Loaded>
      ) : (
        <PersonalDetails />
      )}
      <DailyShapes
        headings={layout.dailyHeadings}
        days={days}
        shapes={query.isLoading ? undefined : query.data?.dailyLoadShape}
        onChange={changeDay}
      />
      {seasons.length > 0 && <SeasonalShapes shapes={seasons} />}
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
