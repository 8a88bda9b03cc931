/*
 * Lets the visitor pick a zone and registers this device there. The list is loaded once after the
 * first render, and the zone stored by an earlier registration is chosen again if it is still
 * offered. Submitting hands the chosen id to registerDevice, which stores the server and leaves
 * for its sign-in page.
 */
import { Button, NativeSelect } from "@mantine/core";
import { type FormEvent, useEffect, useState } from "react";
import { showDialog } from "../../../common/screen/dialogs";
import { session } from "../../../common/stores";
import { text } from "../../../common/texts/labels";
import { none, type Option, toOptions, withPlaceholder } from "../../../parts/form/options";
import { EntryFrame } from "../visitor-frame/entry-frame";
import { loadZones, registerDevice } from "./zones";

/** Chooses the server that this device signs in at. */
export function ZonePage() {
  const [zones, setZones] = useState<Option[]>([]);
  const [chosen, setChosen] = useState(none);

  useEffect(() => {
    void loadZones().then((found) => {
      // With no zones the select stays without options and the choice stays at none, so submitting
      // only shows the message.
      if (found.length === 0) return;
      const options = toOptions(found, ({ id, name }) => [id, name]);
      setZones(withPlaceholder(text("zone_select", "Select Zone"), options));
      const before = session.get("sessionZoneId");
      // Ids are compared as strings, because the select works with string values: a listed id 7
      // matches a stored "7". A stored zone that is no longer listed is ignored.
      if (found.some(({ id }) => String(id) === before)) setChosen(String(before));
    });
  }, []);

  const register = (event: FormEvent) => {
    // Keeps the browser from sending the form itself, which would reload the page.
    event.preventDefault();
    if (chosen !== none) return void registerDevice(chosen);
    const message = text("zone_missing", "Please select the zone.");
    void showDialog({ id: "account-modal", textId: "lblMsgSend", message });
  };

  return (
    <EntryFrame>
      <form onSubmit={register}>
        <NativeSelect
          id="selZoneList"
          label={text("zone_label", "Zone :")}
          data={zones}
          value={chosen}
          onChange={(event) => setChosen(event.currentTarget.value)}
          size="md"
        />
        <Button id="btnLoginText" type="submit" fullWidth size="md" mt="lg">
          {text("registerAccount", "Register")}
        </Button>
      </form>
    </EntryFrame>
  );
}
