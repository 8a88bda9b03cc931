import { NativeSelect, TextInput } from "@mantine/core";
import type { UseFormReturnType } from "@mantine/form";
import { useForm } from "@mantine/form";
import { save } from "../../common/request/save";
import { confirmation } from "../../common/screen/dialogs";
import { text } from "../../common/texts/labels";
import { toOptions } from "../../parts/form/options";
import { RecordForm } from "../../parts/form/record-form";
import { EmergencyNumberField, ListField, LocaleFields, ModeField, NameField } from "./creation-fields";
import { blank, faultsOf, type Values } from "./creation-rules";
import { dialogBoxDisplay, root, saveOptions } from "./messages";
import { type Clients, type PickLists, type RegisterType, registerTypes, reportingTypes } from "./use-lists";

function saveClientProject(
  values: Values,
  registerType: RegisterType,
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

type Client = Clients["clients"][number];

interface FieldProps {
  form: UseFormReturnType<Values>;
  /** The one that gets another project, once it is chosen. */
  existing: Client | undefined;
}

function ExistingClientFields({ form, existing, clients }: FieldProps & { clients: Client[] }) {
  const clientName = text("clien_project_clientnameedit", "Client Name");
  return (
    <>
      <ListField
        form={form}
        id="selAddClient"
        field="existing"
        label={text("client_code", "Client Code")}
        placeholder={text("clien_project_selectccodeplaceholder", "Select Client")}
        options={toOptions(clients, ({ clientCode }) => [clientCode, clientCode])}
      />
      <TextInput
        id="txtClientName"
        label={clientName}
        placeholder={clientName}
        disabled
        value={existing?.clientName ?? ""}
      />
    </>
  );
}

function RegisterTypeField({ form, existing }: FieldProps) {
  const typeLabel = text("client_registerType", "Register Type");
  return form.values.mode === "newrecord" ? (
    <ListField
      form={form}
      id="selectAddSFTP"
      field="registerType"
      label={typeLabel}
      placeholder={text("register_type", "Select Register Type")}
      options={registerTypes()}
    />
  ) : (
    <div id="actualRegisterTye">
      <TextInput
        id="registerType"
        label={typeLabel}
        variant="filled"
        readOnly
        value={registerTypes().find(({ value }) => value === existing?.registerType)?.label ?? ""}
      />
    </div>
  );
}

interface Props {
  lists: PickLists;
  clients: Clients;
  onSaved(saved: { registerType: RegisterType; clientName: string; projectName: string }): void;
}

/** Only the operator founds clients. Everybody else adds to the own one. */
const startValues = ({ clients: [own], mayFoundClients }: Clients): Values =>
  mayFoundClients || !own ? blank : { ...blank, mode: "editrecord", existing: own.clientCode };

function useCreationForm({ clients, onSaved }: Props) {
  const form = useForm({ initialValues: startValues(clients), validate: faultsOf });
  const isNew = form.values.mode === "newrecord";
  const chosen = clients.clients.find(({ clientCode }) => clientCode === form.values.existing);
  const existing = isNew ? undefined : chosen;
  const registerType = existing?.registerType ?? (form.values.registerType as RegisterType);
  const store = async (values: Values) => {
    if (!(await saveClientProject(values, registerType, existing))) return;
    const clientName = existing?.clientName ?? values.clientname;
    onSaved({ registerType, clientName, projectName: values.projectname });
    void dialogBoxDisplay(text("clien_project_success", "Company/Client saved successfully."), 100);
  };
  return { form, isNew, existing, registerType, store };
}

/** A new client with its first project, or one more project of an existing client. */
export function CreationForm(props: Props) {
  const { lists, clients } = props;
  const { form, isNew, existing, registerType, store } = useCreationForm(props);
  const clientCode = existing?.clientCode;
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
      <ModeField form={form} mayFoundClients={clients.mayFoundClients} />
      {isNew ? (
        <>
          <NameField form={form} field="clientcode" />
          <NameField form={form} field="clientname" />
        </>
      ) : (
        <ExistingClientFields {...{ form, existing }} clients={clients.clients} />
      )}
      <NameField form={form} field="projectcode" clientCode={clientCode} />
      <NameField form={form} field="projectname" clientCode={clientCode} />
      <EmergencyNumberField form={form} />
      <LocaleFields form={form} lists={lists} />
      <RegisterTypeField {...{ form, existing }} />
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
