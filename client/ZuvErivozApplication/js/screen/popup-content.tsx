/*
 * Renders what is inside a popup: a list of fields, a chart, or tabs that each hold such a
 * section. PopupContent chooses between one section and tabs, Section lays out the fields with the
 * chart below them, and shownValue formats each value by its type and the field's kind. The
 * attributes are passed down unchanged, so stepping to another feature only means rendering with
 * other attributes.
 */
import { Tabs } from "@mantine/core";
import { useMemo } from "react";
import type { Attributes } from "../../../../contract/map-services";
import { Chart } from "../../../parts/chart/chart";
import type { PopupChart, PopupField, PopupSection, PopupTemplate } from "../page-state";
import classes from "./popup.module.css";
import { type ChartValues, chartOption, chartValues } from "./popup-chart";

/** Strangers wrote many of these values: they are shown as text, and linked only to the web. */
function shownValue(value: unknown, { places, kind }: PopupField) {
  // With places set, exactly that many decimals are shown, so 2 with one place reads "2.0".
  // Without it there are two at most: 3.14159 reads "3.14". NaN is shown as nothing.
  if (typeof value === "number")
    return Number.isNaN(value)
      ? ""
      : value.toLocaleString("en", { minimumFractionDigits: places, maximumFractionDigits: places ?? 2 });
  const text = String(value ?? "");
  if (kind === "link" && /^https?:\/\//i.test(text))
    return (
      <a href={text} target="_blank" rel="noreferrer">
        {text}
      </a>
    );
  // A date that cannot be parsed is shown as it was received instead of as "Invalid Date".
  const isDate = kind === "date" && !Number.isNaN(Date.parse(text));
  return isDate ? new Date(text).toLocaleString("en", { dateStyle: "medium", timeStyle: "short" }) : text;
}

function SectionChart({ chart, attributes }: { chart: PopupChart; attributes: Attributes }) {
  const { type, title } = chart;
  // By content: the members of a cluster share one summary, which need not be drawn anew for each.
  const content = JSON.stringify(chartValues(chart, attributes));
  // Strings compare by value, so equal content keeps the same option object, where a new array
  // would fail the comparison at each render. The values are finite numbers and survive the trip
  // through JSON.
  const option = useMemo(() => chartOption(type, JSON.parse(content) as ChartValues), [type, content]);
  return (
    <div className={classes.chart}>
      {title && <strong>{title}</strong>}
      <Chart option={option} height={200} label={title ?? "Chart"} />
    </div>
  );
}

/**
 * Fields and chart are both optional. A missing label falls back to the field's name, and the
 * field named Summary is marked for the wide layout.
 */
const Section = ({
  section: { fields, chart },
  attributes,
}: {
  section: PopupSection;
  attributes: Attributes;
}) => (
  <div className={classes.section}>
    {fields && (
      <dl>
        {fields.map((field) => (
          <div key={field.name} data-wide={field.name === "Summary" || undefined}>
            <dt>{field.label ?? field.name}</dt>
            <dd>{shownValue(attributes[field.name], field)}</dd>
          </div>
        ))}
      </dl>
    )}
    {chart && <SectionChart chart={chart} attributes={attributes} />}
  </div>
);

export function PopupContent({ template, attributes }: { template: PopupTemplate; attributes: Attributes }) {
  const { tabs } = template;
  // A template without tabs is itself used as the single section.
  if (!tabs) return <Section section={template} attributes={attributes} />;
  // Tabs are identified by their index as text, so "0" opens the first. With keepMounted off, the
  // charts of hidden tabs are not mounted.
  return (
    <Tabs id="myTabCont" defaultValue="0" keepMounted={false} className={classes.tabs}>
      <Tabs.List grow>
        {tabs.map(({ title }, i) => (
          <Tabs.Tab key={title} value={String(i)} px={4} fz="xs">
            {title}
          </Tabs.Tab>
        ))}
      </Tabs.List>
      {tabs.map((tab, i) => (
        <Tabs.Panel key={tab.title} value={String(i)} pt={6}>
          <Section section={tab} attributes={attributes} />
        </Tabs.Panel>
      ))}
    </Tabs>
  );
}
