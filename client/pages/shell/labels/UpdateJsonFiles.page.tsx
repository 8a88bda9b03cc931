/*
 * Lets a person choose an edition, type language ids and tick the servers that are to receive the
 * screen texts. Submitting works out the targets of the chosen edition, narrows them to the ticked
 * ones and hands them to uploadLabels. Each result comes back through a callback and is added to
 * the list below the form.
 */
import { Button, Checkbox, Group, Radio, Stack, TextInput } from "@mantine/core";
import { type FormEvent, useState } from "react";
import { deployment } from "../../../common/deployment";
import { whileBusy } from "../../../common/screen/busy";
import { text, textUnlessEnglish } from "../../../common/texts/labels";
import { openInnerPage } from "../../../frame/inner-page";
import { FormButtons } from "../../../parts/form/record-form";
import { ListPage, Panel } from "../../../parts/list-page";
import { editions, targetsOf } from "./editions";
import { type Outcome, uploadLabels } from "./upload";

const title = text("labels_title", "Update screen texts");

/**
 * The value of a box is the service address, which is what submitting compares with. A target
 * without an address falls back to its env name and cannot be ticked.
 */
const TargetBoxes = ({ edition }: { edition: (typeof editions)[string] }) => (
  <Group>
    {targetsOf(edition, deployment).map(({ env, label, service }) => (
      <Checkbox
        key={env}
        className={edition.boxClass}
        value={service ?? env}
        label={label}
        disabled={!service}
      />
    ))}
  </Group>
);

/**
 * The same language and target can occur twice, as with the ids "1,1", so an outcome has no key of
 * its own.
 */
const Outcomes = ({ outcomes }: { outcomes: Outcome[] }) => (
  <ul aria-live="polite">
    {outcomes.map(({ languageId, target, message }, i) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: the list only grows.
      <li key={i}>
        {target}, {textUnlessEnglish("default_language", "language")} {languageId}: {message}
      </li>
    ))}
  </ul>
);

/** Puts the shipped screen texts into the label stores of this server and of the connected ones. */
function UpdateJsonFiles() {
  const [chosen, setChosen] = useState("");
  // Kept by edition name, so switching between editions loses nothing that was typed.
  const [ids, setIds] = useState<Record<string, string>>({});
  // One list serves the boxes of all editions, so ticks made under another edition stay in it.
  // Submitting filters them against the targets of the chosen one.
  const [checked, setChecked] = useState<string[]>([]);
  const [outcomes, setOutcomes] = useState<Outcome[]>([]);

  const saveJsons = async (event: FormEvent) => {
    event.preventDefault();
    const edition = editions[chosen];
    // Nothing is chosen at first, and "" names no edition, so submitting then does nothing.
    if (!edition) return;
    const targets = targetsOf(edition, deployment).filter(
      ({ service }) => service && checked.includes(service),
    );
    setOutcomes([]);
    // Outcomes arrive while this function still holds the list of an earlier render, so each is
    // added through the updater form. An empty id field still gives one entry, because
    // "".split(",") is [""], and that entry is reported as having no label file.
    await whileBusy(() =>
      uploadLabels((ids[chosen] ?? "").split(","), targets, (outcome) =>
        setOutcomes((before) => [...before, outcome]),
      ),
    );
  };

  return (
    <form onSubmit={saveJsons}>
      <Radio.Group name="voxtrel" value={chosen} onChange={setChosen}>
        <Stack gap="xl">
          {Object.entries(editions).map(([name, edition]) => (
            <Stack key={name} gap="sm">
              <Radio value={name} label={edition.heading} />
              <TextInput
                id={edition.fieldId}
                label={text("labels_ids", "Language ids")}
                description={edition.suggestedIds}
                value={ids[name] ?? ""}
                onChange={(event) => setIds({ ...ids, [name]: event.currentTarget.value })}
                maw={420}
              />
              <Checkbox.Group value={checked} onChange={setChecked}>
                <TargetBoxes edition={edition} />
              </Checkbox.Group>
            </Stack>
          ))}
        </Stack>
      </Radio.Group>
      <FormButtons>
        <Button type="submit">{text("default_save", "Save")}</Button>
      </FormButtons>
      <Outcomes outcomes={outcomes} />
    </form>
  );
}

openInnerPage(
  <ListPage title={title}>
    <Panel>
      <UpdateJsonFiles />
    </Panel>
  </ListPage>,
  title,
);
