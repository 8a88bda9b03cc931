import { Group, NativeSelect, Radio, TextInput } from "@mantine/core";
import { useForm } from "@mantine/form";
import { confirmation } from "../../common/dialogs";
import { text } from "../../common/labels";
import { asOperation } from "../../common/request/answer-texts";
import { save } from "../../common/request/save";
import { useService } from "../../common/request/use-service";
import { type Option, toOptions, withPlaceholder } from "../../parts/form/options";
import { FullRow, RecordForm } from "../../parts/form/record-form";
import { EmergencyNumberField, NameField } from "./creation-fields";
import { blank, faultsOf, type Values } from "./creation-rules";
import { dialogBoxDisplay, root, saveOptions } from "./result";
import { type PickLists, type RegisterType, registerTypes, reportingTypes } from "./use-lists";

const listValue = (clientCode: string) => clientCode.replace(/\s/g, "_");

function saveClientProject(
  values: Values,
  registerType: string,
  existing?: { clientCode: string; clientName: string },
) {
  const { projectcode, projectname, emergencyContactNumber, timeZoneId, isSingleReporting } = values;
  const body = {
    country: Number(values.country),
    language: Number(values.language),
    clientcode: existing?.clientCode ?? values.clientcode,
    clientname: existing?.clientName ?? values.clientname,
    ...{ projectcode, projectname, emergencyContactNumber, timeZoneId },
    ...({ otpAuthFlag: "N", escaltionFlag: "Y", surveyFlag: "N", junkEmailFlag: "Y" } as const),
  };
  const message = existing
    ? `${text("clien_project_saveAddconfirmation", "Do you want to save project against this client?")} ${existing.clientName}?`
    : text("clien_project_saveconfirmation", "Do you want to save Client/Project?");
  const how = {
    ask: confirmation(message, "Confirm_saveProjectClient"),
    ...saveOptions("saveClientProject"),
  };
  return registerType === "INV"
    ? save(root, "saveInviteCodeClientProject", { mode: 8, isSingleReporting, ...body }, how)
    : save(root, "saveClientProject", { mode: 1, ...body }, how);
}

/** A new client with its first project, or one more project of an existing client. */
export function CreationForm({
  lists,
  onSaved,
}: {
  lists: PickLists;
  onSaved(saved: { registerType: RegisterType; clientName: string; projectName: string }): void;
}) {
  const form = useForm({ initialValues: blank, validate: faultsOf });
  const isNew = form.values.mode === "newrecord";
  const clients = useService(root, "loadProjectClients", {}, asOperation("getClients"));
  const existing = clients.data?.clients.find(
    ({ clientCode }) => listValue(clientCode) === form.values.existing,
  );
  const ofExisting = useService(
    root,
    "getClientRegisterType",
    existing && { imode: 3, clientCode: form.values.existing, clientName: existing.clientName },
    { empty: [205], ...asOperation("getRegTypeForExistingClient") },
  );
  const registerType = isNew
    ? form.values.registerType
    : ofExisting.data && (ofExisting.data.registerType ?? "SFTP");
  const store = async (values: Values) => {
    if (!(await saveClientProject(values, registerType ?? "SFTP", existing))) return;
    onSaved({
      registerType: registerType === "INV" ? "INV" : "SFTP",
      clientName: existing?.clientName ?? values.clientname,
      projectName: values.projectname,
    });
    void dialogBoxDisplay(text("clien_project_success", "Company/Client saved successfully."), 100);
  };
  const changeRecordAddingEditing = (mode: string) => {
    form.setValues({
      ...blank,
      mode: mode as Values["mode"],
      isSingleReporting: form.values.isSingleReporting,
    });
    form.clearErrors();
  };
  const list = (
    id: string,
    field: keyof Values,
    label: string,
    placeholder: string,
    entries: Option[],
    error?: string,
  ) => (
    <NativeSelect
      id={id}
      label={label}
      withAsterisk
      data={withPlaceholder(placeholder, entries)}
      {...form.getInputProps(field)}
      {...(error && { error })}
    />
  );
  const typeLabel = text("client_registerType", "Register Type");
  const clientName = text("clien_project_clientnameedit", "Client Name");

  return (
    <RecordForm
      form={form}
      onSave={store}
      onCancel={form.reset}
      cancelId="resetDetails"
      cancelLabel={text("default_reset", "Reset")}
      faultInDialog={dialogBoxDisplay}
      columns
    >
      <FullRow>
        <Radio.Group
          name="clientProjectAddType"
          value={form.values.mode}
          onChange={changeRecordAddingEditing}
        >
          <Group>
            <Radio value="newrecord" label={text("clien_project_new", "New")} />
            <Radio value="editrecord" label={text("clien_project_editclient", "Add To Existing")} />
          </Group>
        </Radio.Group>
      </FullRow>
      {isNew ? (
        <NameField form={form} field="clientcode" />
      ) : (
        list(
          "selAddClient",
          "existing",
          text("client_code", "Client Code"),
          text("clien_project_selectccodeplaceholder", "Select Client"),
          toOptions(clients.data?.clients, ({ clientCode }) => [listValue(clientCode), clientCode]),
          clients.error,
        )
      )}
      {isNew ? (
        <NameField form={form} field="clientname" />
      ) : (
        <TextInput
          id="txtClientName"
          label={clientName}
          placeholder={clientName}
          disabled
          value={existing?.clientName ?? ""}
        />
      )}
      <NameField form={form} field="projectcode" />
      <NameField form={form} field="projectname" />
      <EmergencyNumberField form={form} />
      {list(
        "selTimeZone",
        "timeZoneId",
        text("default_timezone", "Time Zone"),
        text("selectTimeZone", "Select time zone."),
        lists.timeZones,
      )}
      {list(
        "selCountry",
        "country",
        text("client_country", "Country"),
        text("country_selectccodeplaceholder", "Select Country"),
        lists.countries,
      )}
      {list(
        "selLanguage",
        "language",
        text("default_language", "Language"),
        text("language_selectccodeplaceholder", "Select Language"),
        lists.languages,
      )}
      {isNew ? (
        list(
          "selectAddSFTP",
          "registerType",
          typeLabel,
          text("register_type", "Select Register Type"),
          registerTypes(),
        )
      ) : (
        <div id="actualRegisterTye">
          <TextInput
            id="registerType"
            label={typeLabel}
            variant="filled"
            readOnly
            error={ofExisting.error}
            value={registerTypes().find(({ value }) => value === registerType)?.label ?? ""}
          />
        </div>
      )}
      {registerType === "INV" && (
        <div id="responderType">
          <NativeSelect
            id="selectResponder"
            label={text("client_responderType", "Responder Type")}
            data={reportingTypes}
            {...form.getInputProps("isSingleReporting")}
          />
        </div>
      )}
    </RecordForm>
  );
}
