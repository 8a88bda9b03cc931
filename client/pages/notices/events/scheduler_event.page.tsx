/*
 * Draws a preview of the detail page for one scheduled job, in three titled sections within the
 * shared schedule frame. Only the recipients are tracked here, and their choice lasts no longer
 * than the page, since nothing passes it on. Loading the module mounts the page.
 */
import { Button, Checkbox, Input } from "@mantine/core";
import { type ReactNode, useState } from "react";
import { openInnerPage } from "../../../frame/inner-page";
import { MultiChoice } from "../../../parts/form/multi-choice";
import { option } from "../../../parts/form/options";
import { Fields, FormButtons } from "../../../parts/form/record-form";
import { Panel } from "../../../parts/list-page";
import shared from "../notices.module.css";
import classes from "./events.module.css";
import { Frequency } from "./frequency";
import { ScheduleSketch } from "./schedule-sketch";

/**
 * Five made-up entries, "Option 1" to "Option 5", stand in for a loaded list. They are built once,
 * outside the component, so renders share the same array.
 */
const recipients = [1, 2, 3, 4, 5].map((n) => option(n, `Option ${n}`));

/**
 * A fieldset with a legend, so that assistive technology announces the title as the name of the
 * group of controls.
 */
const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <fieldset className={classes.section}>
    <legend>{title}</legend>
    <div className={shared.thirds}>{children}</div>
  </fieldset>
);

function ScheduleEvent() {
  // Ids are held as strings, so the initial "2" preselects "Option 2". A number here would not fit
  // what the choice field hands to setChosen.
  const [chosen, setChosen] = useState(["2"]);
  return (
    <ScheduleSketch title="Schedule Event Detail">
      <Panel title="Scheduler Detail for Event">
        <Fields>
          <Section title="General Information [Scheduler TimeZone - 28/10/2014 03:26 EDT]">
            <Input.Label labelElement="div" required>
              Job Name
            </Input.Label>
            <Checkbox label="Is Active" />
          </Section>
          <Section title="Frequency">
            <Frequency />
          </Section>
          <Section title="Notification">
            <Checkbox label="E-mail Notification" />
            <MultiChoice
              label="Recipients"
              searchable
              options={recipients}
              value={chosen}
              onChange={setChosen}
            />
          </Section>
        </Fields>
        <FormButtons>
          <Button variant="default">Cancel</Button>
          <Button>Save</Button>
        </FormButtons>
      </Panel>
    </ScheduleSketch>
  );
}

openInnerPage(<ScheduleEvent />, "Orvix - Schedule Event Detail");
