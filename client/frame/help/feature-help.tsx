/*
 * Asks which help wizard and role are wanted, then leads to the manual page. Both choices live in
 * component state until Go, when the role goes into the session store and openEntry records the
 * visit and leaves for the page.
 */
import { Button, NativeSelect, Select, Stack } from "@mantine/core";
import { useState } from "react";
import { session } from "../../common/stores";
import { DialogFrame } from "../../parts/dialog-frame";
import { none, option, withPlaceholder } from "../../parts/form/options";
import { FormButtons } from "../../parts/form/record-form";
import { openEntry } from "../menu-visits";
import type { DialogProps } from "../open-dialog";

const userGuide = "1";
const helpTypes = withPlaceholder("Select wizard", [option(userGuide, "User Guide")]);
/**
 * The position plus one is the role's value, so Admin is 1 and Employee is 4. Reordering the names
 * changes what help_guide_role means.
 */
const roles = ["Admin", "Manager", "Teamlead", "Employee"].map((label, i) => option(i + 1, label));

/** Leads to the user manual. */
export default function FeatureHelp({ opened, onClose }: DialogProps) {
  const [helpType, setHelpType] = useState(none);
  const [role, setRole] = useState<string | null>("1");
  function startUserGuide() {
    // With the placeholder still chosen, Go does nothing and the dialog stays open.
    if (helpType !== userGuide) return;
    onClose();
    // The role must be stored before openEntry, which may leave this page.
    session.set("help_guide_role", role);
    // A page name containing "index" would make openEntry sign the person out instead.
    void openEntry({ id: "xxx", name: "User Guide", page: "pdf-help-guide" });
  }
  return (
    <DialogFrame id="help-guide-model" title="Feature Help" opened={opened} onClose={onClose}>
      <Stack lang="en">
        <NativeSelect
          id="help-guide-type"
          label="Help Wizard"
          data={helpTypes}
          value={helpType}
          onChange={(event) => setHelpType(event.currentTarget.value)}
          data-autofocus
        />
        <div id="role_parent_div" hidden={helpType !== userGuide}>
          <Select
            id="help_guide_roles"
            label="Role"
            data={roles}
            value={role}
            onChange={setRole}
            allowDeselect={false}
            openOnFocus={false}
            searchable
          />
        </div>
        <FormButtons>
          <Button variant="default" onClick={onClose}>
            Cancel
          </Button>
          <Button onClick={startUserGuide}>Go</Button>
        </FormButtons>
      </Stack>
    </DialogFrame>
  );
}
