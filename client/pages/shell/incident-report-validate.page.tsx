/*
 * Draws a sample report form with a file field, two lists and a text field, each wrapped in a
 * tooltip that calls it required. The fields are not tied to any state and nobody reads them. The
 * button only opens a thank-you dialog, and the other ways out are plain links.
 */
import { Button, Checkbox, FileInput, NativeSelect, TextInput, Tooltip } from "@mantine/core";
import { IconAlertTriangle, IconRefresh } from "@tabler/icons-react";
import type { ReactElement } from "react";
import { showDialog } from "../../common/screen/dialogs";
import { openPage } from "../../common/screen/page";
import { text, textUnlessEnglish } from "../../common/texts/labels";
import { Product } from "../../frame/product";
import "./plain-page.css";

/**
 * The div gives the tooltip one element that can take its ref and pointer events, whatever field
 * is inside. The hint only informs: nothing checks whether the field is filled.
 */
const Required = ({ children }: { children: ReactElement }) => (
  <Tooltip
    label={
      <span className="plain-hint">
        <IconAlertTriangle size={16} /> {text("model_required", "This field is required")}
      </span>
    }
  >
    <div>{children}</div>
  </Tooltip>
);

/**
 * The prompt is an ordinary first choice, with its text as its value: choices("Select a category")
 * gives "Select a category", "2", "3", "4", "5".
 */
const choices = (first: string) => [first, "2", "3", "4", "5"];

/**
 * Read once when the module loads, then used for the link in the bar, the heading and the page
 * title.
 */
const heading = text("inbox_newincidentreport", "Incident Report");
/**
 * Serves as both the accessible name and the placeholder of the file field.
 */
const attach = text("model_attach", "Attach an image");

/** A model of the report screen that shows its hints. Nothing that is entered here goes anywhere. */
function IncidentReport() {
  // Takes nothing from the form. The message joins two texts with a blank line, and the second
  // says that nothing was sent.
  const send = () =>
    showDialog({
      id: "account-modal",
      title: text("model_thanks", "Thank you!"),
      message: `${text("model_sent", "Your report has been sent to your school.")}\n\n${text("model_nothingSent", "(An example: nothing was sent.)")}`,
    });
  return (
    <>
      <header className="plain-bar">
        <Product />
        <nav>
          <a href="incident-report-validate">{heading}</a>
          <a href="account-page">{text("default_account", "Account")}</a>
          <a href="../login">{text("default_logout", "Log Out")}</a>
        </nav>
      </header>
      <main className="plain-page">
        <p className="plain-warning">
          {text("model_note", "This page is an example and sends nothing. To report an incident,")}{" "}
          <a href="../index">{text("model_signIn", "sign in.")}</a>
        </p>
        <h1>
          {heading} <IconRefresh size={20} aria-hidden="true" />
        </h1>
        <Required>
          <FileInput aria-label={attach} placeholder={attach} accept="image/*" />
        </Required>
        <Required>
          <NativeSelect
            aria-label={text("default_category", "Category")}
            data={choices(text("model_category", "Select a category"))}
          />
        </Required>
        <Required>
          <NativeSelect
            aria-label={text("inbox_location", "Location")}
            data={choices(text("model_location", "Select a location"))}
          />
        </Required>
        <Required>
          <TextInput
            aria-label={textUnlessEnglish("inbox_description", "Description")}
            placeholder={text("model_describe", "Discribe incident (e.g., who, what, when, where)")}
          />
        </Required>
        <Checkbox label={textUnlessEnglish("default_postasanonymous", "Report anonymously")} />
        <Button onClick={send}>{text("default_submit", "Send")}</Button>
      </main>
    </>
  );
}

openPage(<IncidentReport />, `Quorvane® - ${heading} `);
