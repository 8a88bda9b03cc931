import { Button, Checkbox, FileInput, NativeSelect, TextInput, Tooltip } from "@mantine/core";
import { IconAlertTriangle, IconRefresh } from "@tabler/icons-react";
import type { ReactElement } from "react";
import { showDialog } from "../../common/dialogs";
import { openPage } from "../../common/page";
import { Product } from "../../frame/product";
import "./plain-page.css";

const Required = ({ children }: { children: ReactElement }) => (
  <Tooltip
    label={
      <span className="plain-hint">
        <IconAlertTriangle size={16} /> This field is required
      </span>
    }
  >
    <div>{children}</div>
  </Tooltip>
);

const choices = (first: string) => [first, "2", "3", "4", "5"];

/** A model of the report screen that shows its hints. Nothing that is entered here goes anywhere. */
function IncidentReport() {
  const send = () =>
    showDialog({
      id: "account-modal",
      title: "Thank you!",
      message: "Your report has been sent to your school.\n\n(An example: nothing was sent.)",
    });
  return (
    <>
      <header className="plain-bar">
        <Product />
        <nav>
          <a href="incident-report-validate">Incident Report</a>
          <a href="account-page">Account</a>
          <a href="login">Log Out</a>
        </nav>
      </header>
      <main className="plain-page">
        <p className="plain-warning">
          This page is an example and sends nothing. To report an incident, <a href="../index">sign in</a>.
        </p>
        <h1>
          Incident Report <IconRefresh size={20} aria-hidden="true" />
        </h1>
        <Required>
          <FileInput aria-label="Attach an image" placeholder="Attach an image" accept="image/*" />
        </Required>
        <Required>
          <NativeSelect aria-label="Category" data={choices("Select a category")} />
        </Required>
        <Required>
          <NativeSelect aria-label="Location" data={choices("Select a location")} />
        </Required>
        <Required>
          <TextInput
            aria-label="Description"
            placeholder="Discribe incident (e.g., who, what, when, where)"
          />
        </Required>
        <Checkbox label="Report anonymously" />
        <Button onClick={send}>Send</Button>
      </main>
    </>
  );
}

openPage(<IncidentReport />, "Quorvane® - Incident Report ");
