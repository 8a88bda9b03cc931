import { Button, NativeSelect } from "@mantine/core";
import { type FormEvent, useEffect, useState } from "react";
import { showDialog } from "../../../common/screen/dialogs";
import { session } from "../../../common/stores";
import { text } from "../../../common/texts/labels";
import { none } from "../../../parts/form/options";
import { EntryFrame } from "../visitor-frame/entry-frame";
import { loadZones, registerDevice } from "./zones";

/** Chooses the server that this device signs in at. */
export function ZonePage() {
  const [zones, setZones] = useState<{ value: string; label: string }[]>([]);
  const [chosen, setChosen] = useState(none);

  useEffect(() => {
    void loadZones().then((found) => {
      if (found.length === 0) return;
      setZones([
        { value: none, label: text("zone_select", "Select Zone") },
        ...found.map(({ id, name }) => ({ value: String(id), label: name })),
      ]);
      const before = session.get("sessionZoneId");
      if (found.some(({ id }) => String(id) === before)) setChosen(String(before));
    });
  }, []);

  const register = (event: FormEvent) => {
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
