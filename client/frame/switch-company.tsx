import { Button, Select } from "@mantine/core";
import { useState } from "react";
import { chooseCompany, ownCompanies } from "../common/signed-in/company";
import { session } from "../common/stores";
import { text } from "../common/texts/labels";
import { DialogFrame } from "../parts/dialog-frame";
import { projectOptions } from "../parts/form/options";
import { FormButtons } from "../parts/form/record-form";
import type { DialogProps } from "./open-dialog";

/** Puts the whole session on another project. Every page reads it as it loads, so this one loads again. */
function switchCompany(projectId: string) {
  chooseCompany(projectId);
  // An open case belongs to the company before.
  history.replaceState({ ...history.state, concernId: undefined }, "");
  location.reload();
}

function Form({ onClose }: Pick<DialogProps, "onClose">) {
  const [projectId, setProjectId] = useState(session.get("sessionProjectId"));
  return (
    <>
      <Select
        id="companyName"
        label={text("default_ClientRealName", "Company Name")}
        data={projectOptions(ownCompanies())}
        value={projectId}
        onChange={setProjectId}
        allowDeselect={false}
        openOnFocus={false}
        searchable
        data-autofocus
      />
      <FormButtons>
        <Button variant="default" onClick={onClose}>
          {text("default_close", "Close")}
        </Button>
        <Button onClick={() => projectId && switchCompany(projectId)}>{text("default_go", "Go")}</Button>
      </FormButtons>
    </>
  );
}

/** What people call a company here is a project of their organisation. */
export default function SwitchCompany({ opened, onClose }: DialogProps) {
  return (
    <DialogFrame
      id="switch-company-model"
      title={text("company_switch", "Switch Company")}
      opened={opened}
      onClose={onClose}
    >
      <Form onClose={onClose} />
    </DialogFrame>
  );
}
