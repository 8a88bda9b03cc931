/*
 * Lets the person choose a zone and registers the device with it. The zones are loaded once after
 * the first render, and a zone kept in the session is selected again if the list still has it.
 * Submitting either passes the chosen id to `registerDevice` or asks for a choice.
 */
import { Button, NativeSelect } from "@mantine/core";
import { type FormEvent, useEffect, useState } from "react";
import { showDialog } from "../common/dialogs";
import { session } from "../common/stores";
import { EntryFrame } from "./entry-frame";
import { loadZones, registerDevice } from "./zones";

/**
 * Its value marks "nothing chosen", both as the starting state and in the check on submit, so no
 * zone may have the id -1.
 */
const none = { value: "-1", label: "Select Zone" };

/** Whose server this device signs in at. */
export function ZonePage() {
  const [zones, setZones] = useState<{ value: string; label: string }[]>([]);
  const [chosen, setChosen] = useState(none.value);

  useEffect(() => {
    void loadZones().then((found) => {
      // With no zones the menu stays empty, without even the "Select Zone" entry, and submitting
      // still asks for a choice.
      if (found.length === 0) return;
      setZones([none, ...found.map(({ id, name }) => ({ value: String(id), label: name }))]);
      const before = session.get("sessionZoneId");
      // Ids are compared as text, as the session stores them: with zones 3 and 7 and "7" stored,
      // "7" is selected. A stored zone that is no longer listed leaves "Select Zone" in place.
      if (found.some(({ id }) => String(id) === before)) setChosen(String(before));
    });
  }, []);

  const register = (event: FormEvent) => {
    event.preventDefault();
    if (chosen !== none.value) return void registerDevice(chosen);
    void showDialog({ id: "account-modal", textId: "lblMsgSend", message: "Please select the zone." });
  };

  return (
    <EntryFrame>
      <form onSubmit={register}>
        <NativeSelect
          id="selZoneList"
          label="Zone :"
          data={zones}
          value={chosen}
          onChange={(event) => setChosen(event.currentTarget.value)}
          size="md"
        />
        <Button id="btnLoginText" type="submit" fullWidth size="md" mt="lg">
          Register
        </Button>
      </form>
    </EntryFrame>
  );
}
