import { Button, Group, NativeSelect, Radio } from "@mantine/core";
import { IconArrowsDiagonal } from "@tabler/icons-react";
import { type ReactNode, useMemo, useState } from "react";
import type { ConfigurePage } from "../../../../contract/dashboards";
import { asOperation } from "../../../common/request/answer-texts";
import { useService } from "../../../common/request/use-service";
import { contextAsNumbers, contextWithLanguage } from "../../../common/signed-in/user";
import { isoToday } from "../../../common/texts/days";
import { DialogFrame } from "../../../parts/dialog-frame";
import type { Option } from "../../../parts/form/options";
import { monthOptions } from "../../../parts/form/options";
import { IconButton } from "../../../parts/icon-button";
import { Loaded } from "../../../parts/loaded";
import { QueryError } from "../../../parts/not-loaded";
import { Note } from "../../../parts/note";
import { PanelChart, reshape } from "../../dashboards/shared";
import classes from "./reach-out.module.css";

const [year = 0, month] = isoToday().split("-").map(Number);

const years = Array.from({ length: year - 1899 }, (_, i) => String(year - i));

interface Filter {
  /** Missing until one is chosen: the first of the list then counts. */
  url?: string;
  month: string;
  year: string;
  text: "PLATFORMS" | "REFERRERS";
}
const firstFilter: Filter = {
  month: String(month),
  year: String(year),
  text: "PLATFORMS",
};

function useCharts(filter: Filter) {
  const { clientId, userId, projectId } = contextWithLanguage();
  const body = { clientId, projectGroupId: "-1", userId, projectId, url: "", ...filter };
  const query = useService("restChartWsUrl", "loadReachoutGraphs", body, {
    keepPrevious: true,
    ...asOperation("loadReachoutGraphs"),
  });
  const data = useMemo(() => reshape(query.data?.graphWiseData), [query.data]);
  const draw = (code: string, label: string, isMaximised = false) => {
    const panel = query.data?.pageTitleConfiguration.find(({ titleCode }) => titleCode === code);
    return (
      panel && (
        <PanelChart
          panel={panel}
          label={label}
          isMaximised={isMaximised}
          id={isMaximised ? "graphRegion" : code}
          rows={data.get(code)}
        />
      )
    );
  };
  return { query, draw };
}

interface MaximisedProps {
  code: string;
  title: string;
  urls: Option[] | undefined;
  filter: Filter;
  onChange(filter: Filter): void;
}

function Maximised({ code, title, urls, filter, onChange }: MaximisedProps) {
  const [asked, setAsked] = useState(filter);
  const { query, draw } = useCharts(asked);
  const chosen = ({ url = urls?.[0]?.value, month, year }: Filter) => [url, month, year].join();
  const isStale = query.isLoading || chosen(filter) !== chosen(asked);
  const select = (
    name: "url" | "month" | "year",
    id: string,
    label: string,
    data: (Option | string)[] = [],
  ) => (
    <NativeSelect
      id={id}
      label={label}
      data={data}
      value={filter[name] ?? urls?.[0]?.value ?? ""}
      onChange={(event) => onChange({ ...filter, [name]: event.currentTarget.value })}
    />
  );
  return (
    <>
      <div className={classes.filter}>
        {select("url", "url", "URL", urls)}
        {select("month", "startMonthPicker", "Month", monthOptions)}
        {select("year", "startYearPicker", "Year", years)}
        <Button onClick={() => (asked === filter ? query.reload() : setAsked(filter))}>Go</Button>
      </div>
      <div id="graph" className={classes.enlarged} data-stale={isStale || undefined}>
        <Loaded query={query}>{() => draw(code, title, true)}</Loaded>
      </div>
    </>
  );
}

const Sources = ({ value, onChange }: { value: string; onChange(text: Filter["text"]): void }) => (
  <Group gap={14} className={classes.sources} role="radiogroup" aria-label="Split by">
    <Radio
      id="rdoFilteredPlatform"
      name="source"
      label="Platforms"
      checked={value === "PLATFORMS"}
      onChange={() => onChange("PLATFORMS")}
    />
    <Radio
      id="rdoFilteredReferer"
      name="source"
      label="Referrers"
      checked={value === "REFERRERS"}
      onChange={() => onChange("REFERRERS")}
    />
  </Group>
);

function Scope({ filter, urls }: { filter: Filter; urls: Option[] }): ReactNode {
  const link = urls.find(({ value }) => value === filter.url) ?? urls[0];
  const period = `${monthOptions[Number(filter.month) - 1]?.label} ${filter.year}`;
  return (
    <Note>
      {link
        ? `${link.label} · ${period}`
        : "Clicks appear here once a message with a link has been sent. Links to this service are not counted."}
    </Note>
  );
}

/** The four charts. The dialog's choices reach them with the next click on a radio button. */
export function ClickCharts({ titles }: { titles: ConfigurePage[] }) {
  const list = useService(
    "restReachoutWsUrl",
    "getURLListData",
    contextAsNumbers(),
    asOperation("getURLListData"),
  );
  const urls = list.data?.urlList.map(({ stringKey, value }) => ({ value: stringKey, label: value }));
  const [filter, setFilter] = useState(firstFilter);
  const [asked, setAsked] = useState(firstFilter);
  const [maximised, setMaximised] = useState<{ code: string; title: string }>();
  const { query, draw } = useCharts(asked);
  const showChart = (text: Filter["text"]) => {
    setFilter({ ...filter, text });
    setAsked({ ...filter, text });
  };
  const failed = [list, query].find(({ error }) => error);
  if (failed) return <QueryError of={failed} />;
  return (
    <>
      {urls && <Scope filter={asked} urls={urls} />}
      <div className={classes.charts}>
        {[1, 2, 3, 4].map((n) => {
          const code = `RCHART${n}`;
          const { titleDisplay: title = `Chart ${n}`, showGraph } =
            titles.find(({ titleCode }) => titleCode === code) ?? {};
          if (showGraph === "N") return null;
          return (
            <section key={code} id={`reachoutChart${n}Div`} className={classes.chart}>
              <header>
                <h3 id={`reachoutChart${n}`}>{title}</h3>
                {n === 3 && <Sources value={filter.text} onChange={showChart} />}
                <IconButton
                  icon={IconArrowsDiagonal}
                  label="Enlarge and filter"
                  subject={title}
                  onClick={() => setMaximised({ code, title })}
                />
              </header>
              {query.data ? draw(code, title) : <div aria-busy="true" style={{ height: 280 }} />}
            </section>
          );
        })}
      </div>
      <DialogFrame
        id="search_modal"
        title={maximised?.title ?? "Clicks"}
        titleId="chartTitleLable"
        size="lg"
        opened={Boolean(maximised)}
        onClose={() => setMaximised(undefined)}
      >
        {maximised && <Maximised {...maximised} urls={urls} filter={filter} onChange={setFilter} />}
      </DialogFrame>
    </>
  );
}
