/*
 * Draws hourly loads as small charts: four chosen days, four seasons, and a hidden month view. The
 * first two only draw what their props hold, and a changed day goes out through onChange, so the
 * days and shapes belong to the caller. Analysis keeps its own month and year and sends its own
 * search. All three hand their lines to LoadChart, and the first two put a short text where a
 * record is missing.
 */
import { Button, NativeSelect } from "@mantine/core";
import { useState } from "react";
import { useSearch } from "../../../common/request/use-search";
import { shownDay } from "../../../common/texts/days";
import { DateField } from "../../../parts/form/date-field";
import { monthOptions } from "../../../parts/form/options";
import { Panel } from "../../../parts/list-page";
import { colourOfSeason, type HourlyLoads, hourlyLine, hours, LoadChart, loadAt } from "./load-chart";
import classes from "./loads.module.css";

const NoLoads = ({ children }: { children?: string | false }) => (
  <p className={classes.noLoads}>{children}</p>
);

interface DailyProps {
  headings: string[];
  days: string[];
  /**
   * Matched to days by position, not by date. While this is undefined, the place of a chart stays
   * blank instead of saying that there are no loads.
   */
  shapes?: (HourlyLoads & { poiId: number })[];
  onChange(position: number, day: string): void;
}

export const DailyShapes = ({ headings, days, shapes, onChange }: DailyProps) => (
  <Panel>
    <div className={classes.headings}>
      {headings.map((heading) => (
        <h2 key={heading}>{heading}</h2>
      ))}
    </div>
    <div className={classes.charts}>
      {[1, 2, 3, 4].map((k) => {
        // k runs from 1 to 4 for the element ids, while days, shapes and onChange count from 0:
        // txtDate3 goes with days[2]. A record whose poiId is 0 counts as a day without loads.
        const shape = shapes?.[k - 1];
        return (
          <div key={k}>
            <DateField
              keepsFaults
              id={`txtDate${k}`}
              label="Date"
              clearable
              mb={8}
              value={days[k - 1]}
              onChange={(day) => onChange(k - 1, day)}
            />
            <div id={`dvDailyLoadShape${k}`}>
              {shape?.poiId ? (
                <LoadChart
                  label={`Load by hour on ${shownDay(days[k - 1] ?? "")}`}
                  lines={[hourlyLine(shape)]}
                />
              ) : (
                <NoLoads>{shapes && "No loads on this day"}</NoLoads>
              )}
            </div>
          </div>
        );
      })}
    </div>
  </Panel>
);

export const SeasonalShapes = ({ shapes }: { shapes: (HourlyLoads & { cluster: number })[] }) => (
  <Panel title="Seasonal Load Shape">
    <div className={classes.charts}>
      {["Winter", "Spring", "Summer", "Fall"].map((name, i) => {
        // Clusters count from 1 in the order of the names, so Fall is cluster 4, drawn in
        // dvCluster1_3. Of several records with the same cluster the last one is taken.
        const shape = shapes.findLast(({ cluster }) => cluster === i + 1);
        return (
          <div key={name}>
            <h3>{name}</h3>
            <div id={`dvCluster1_${i}`}>
              {shape ? (
                <LoadChart
                  label={`Load by hour in ${name}`}
                  lines={[hourlyLine(shape, "Load", colourOfSeason(i + 1))]}
                />
              ) : (
                <NoLoads>No loads in this season</NoLoads>
              )}
            </div>
          </div>
        );
      })}
    </div>
  </Panel>
);

/** A month's loads with one line for each hour. No layout shows it at present. */
export function Analysis({ id, poiId, firstMonth }: { id: string; poiId: number; firstMonth: string }) {
  // firstMonth only sets the start: a later change of the prop leaves the chosen month as it is.
  const [month, setMonth] = useState(firstMonth);
  const [year, setYear] = useState("2013");
  // The search is sent by the Go button alone, so a change of month or year has no effect on the
  // chart until then.
  const analysis = useSearch("restBqCustomerProfileWsUrl", "loadHistoricalAndPredictiveAnalysis");
  // The chart needs these records turned round: one record per day becomes 24 lines, X1 to X24,
  // with one point per day.
  const days = analysis.query.data?.historicalAnalysis;
  return (
    <div hidden>
      <NativeSelect
        label="Month:"
        data={monthOptions}
        value={month}
        onChange={(event) => setMonth(event.currentTarget.value)}
      />
      <NativeSelect
        label="Year:"
        data={["2013", "2014", "2015"]}
        value={year}
        onChange={(event) => setYear(event.currentTarget.value)}
      />
      <Button onClick={() => analysis.send({ poiId: String(poiId), month, year })}>Go</Button>
      <div id={id}>
        {days && (
          <LoadChart
            label="Load by day"
            categories={days.map(({ date }) => date)}
            lines={hours.map((hour) => ({ name: `X${hour}`, data: days.map((day) => loadAt(day, hour)) }))}
          />
        )}
      </div>
    </div>
  );
}
