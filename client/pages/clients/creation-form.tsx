/*
 * Lets a person fill in a project, saves it and hands the stored names to the caller. The form's
 * values pick the existing client from the loaded list, and its register type is then asked from
 * the service. That type decides which save call is used, so nothing is saved before it is known.
 * After a successful save the session's projects are refreshed first, then the caller is told,
 * then the success message appears.
 */
import { NativeSelect, TextInput } from "@mantine/core";
import type { UseFormReturnType } from "@mantine/form";
import { useForm } from "@mantine/form";
import { callRestWebService } from "../../common/request";
import { asOperation } from "../../common/request/answer-texts";
import { save } from "../../common/request/save";
import { useService } from "../../common/request/use-service";
import { confirmation } from "../../common/screen/dialogs";
import { ownProjectsRequest } from "../../common/signed-in/user";
import { session } from "../../common/stores";
import { text } from "../../common/texts/labels";
import { toOptions } from "../../parts/form/options";
import { RecordForm } from "../../parts/form/record-form";
import { EmergencyNumberField, ListField, LocaleFields, ModeField, NameField } from "./creation-fields";
import { blank, faultsOf, listValue, type Values } from "./creation-rules";
import { dialogBoxDisplay, root, saveOptions } from "./messages";
import { type Clients, type PickLists, type RegisterType, registerTypes, reportingTypes } from "./use-lists";

/**
 * Builds one request for both modes. The existing client's country, language, code and name go
 * before the form's values, which are blank in that mode. For a new client the list's text is
 * turned into a number, so country "1" is sent as 1.
 */
function saveClientProject(values: Values, registerType: string, existing?: Clients["clients"][number]) {
  const { projectcode, projectname, emergencyContactNumber, timeZoneId, isSingleReporting } = values;
  // What both save calls have in common. `as const` keeps the flags typed as their exact letters
  // instead of as strings.
  const body = {
    country: existing?.countryId ?? Number(values.country),
    language: existing?.languageId ?? Number(values.language),
    clientcode: existing?.clientCode ?? values.clientcode,
    clientname: existing?.clientName ?? values.clientname,
    projectcode,
    projectname,
    emergencyContactNumber,
    timeZoneId,
    ...({ otpAuthFlag: "N", escaltionFlag: "Y", surveyFlag: "N", junkEmailFlag: "Y" } as const),
  };
  // The question names the existing client, so that a wrong choice can still be noticed before
  // anything is stored.
  const message = existing
    ? `${text("clien_project_saveAddconfirmation", "Do you want to save project against this client?")} ${existing.clientName}?`
    : text("clien_project_saveconfirmation", "Do you want to save Client/Project?");
  // Both calls share the question and the texts of `saveClientProject`, also the one that goes to
  // the invite code operation.
  const how = {
    ask: confirmation(message, "Confirm_saveProjectClient"),
    ...saveOptions("saveClientProject"),
  };
  // Only "INV" takes the first call and sends the reporting choice along; every other type goes
  // the second way, without it.
  return registerType === "INV"
    ? save(root, "saveInviteCodeClientProject", { mode: 8, isSingleReporting, ...body }, how)
    : save(root, "saveClientProject", { mode: 1, ...body }, how);
}

/** "Switch Company" offers those that the session knows since the sign-in. */
async function updateOwnCompanies() {
  const { projects } = await callRestWebService("restAdminWsUrl", "loadProjects", ownProjectsRequest());
  // An answer without projects leaves the session's list alone. An empty list does replace it,
  // since an empty array is truthy.
  if (projects) session.write("projectList", projects);
}

/** The clients to choose from, the chosen one, and its register type once that is known. */
function useExistingClient(values: Values, clients: Clients["clients"]) {
  // `values.existing` holds the code in its list form, so "AB 1" is found by "AB_1". A change to
  // the new mode resets that value to `none`; no client is found then, and saving falls back to
  // the form's fields.
  const existing = clients.find(({ clientCode }) => listValue(clientCode) === values.existing);
  // Without a client there are no parameters to ask with. The code is sent in its list form, the
  // name as it is.
  const typeQuery = useService(
    root,
    "getClientRegisterType",
    existing && { imode: 3, clientCode: values.existing, clientName: existing.clientName },
    { empty: [205], ...asOperation("getRegTypeForExistingClient") },
  );
  // `registerType` stays undefined until an answer is there, and `store` relies on that to hold
  // back a save. An answer that names no type counts as "SFTP".
  return {
    clients,
    existing,
    typeQuery,
    registerType: typeQuery.data && (typeQuery.data.registerType ?? "SFTP"),
  };
}

interface FieldProps {
  form: UseFormReturnType<Values>;
  client: ReturnType<typeof useExistingClient>;
}

/**
 * Only the code is chosen. The name is read from the client found by it and isn't a form value, so
 * the two can't drift apart. The options must be built with `listValue`, since `useExistingClient`
 * compares in that form.
 */
function ExistingClientFields({ form, client: { clients, existing } }: FieldProps) {
  const clientName = text("clien_project_clientnameedit", "Client Name");
  return (
    <>
      <ListField
        form={form}
        id="selAddClient"
        field="existing"
        label={text("client_code", "Client Code")}
        placeholder={text("clien_project_selectccodeplaceholder", "Select Client")}
        options={toOptions(clients, ({ clientCode }) => [listValue(clientCode), clientCode])}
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

/**
 * A new client's type is chosen here, while an existing one's is only shown. Its label is looked
 * up from the type and stays empty while the type is unknown or not among `registerTypes()`; a
 * failed query shows its error in the same field.
 */
function RegisterTypeField({ form, client: { typeQuery, registerType } }: FieldProps) {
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
        error={typeQuery.error}
        value={registerTypes().find(({ value }) => value === registerType)?.label ?? ""}
      />
    </div>
  );
}

interface Props {
  lists: PickLists;
  clients: Clients;
  /**
   * Called once the project is stored and the refresh of the session has ended, well or not.
   */
  onSaved(saved: { registerType: RegisterType; clientName: string; projectName: string }): void;
}

/** Only the operator founds clients. Everybody else adds to the own one. */
const startValues = ({ clients: [own], mayFoundClients }: Clients): Values =>
  mayFoundClients || !own ? blank : { ...blank, mode: "editrecord", existing: listValue(own.clientCode) };

function useCreationForm({ clients, onSaved }: Props) {
  // The start values also serve the reset button: whoever may not found clients gets back to the
  // edit mode with the own client chosen, not to an empty new record.
  const form = useForm({ initialValues: startValues(clients), validate: faultsOf });
  const isNew = form.values.mode === "newrecord";
  const client = useExistingClient(form.values, clients.clients);
  const { existing, typeQuery } = client;
  // The form's choice for a new client, the service's answer for an existing one. Besides the save
  // call, it decides whether the responder type is shown.
  const registerType = isNew ? form.values.registerType : client.registerType;
  const store = async (values: Values) => {
    // Saved as the wrong type, a project of an invite-code client would get no codes.
    if (!registerType) {
      // A failed query is started again here, so that the next press of save can find the type.
      // While it is still running, the person is only asked to wait.
      if (typeQuery.error) typeQuery.reload();
      return dialogBoxDisplay(typeQuery.error ?? text("frame_wait", "Please wait"));
    }
    // Without a stored result nothing further happens: the session isn't refreshed, the caller
    // isn't told, and the form keeps its values.
    const stored = await saveClientProject(values, registerType, existing);
    if (!stored) return;
    // Without an answer, the next sign-in brings the new one.
    await updateOwnCompanies().catch(() => {});
    // The names come from the answer, because the form's client name is blank for an existing
    // client. Any type other than "INV" is reported as "SFTP".
    onSaved({
      registerType: registerType === "INV" ? "INV" : "SFTP",
      clientName: stored.clientName,
      projectName: stored.projectName,
    });
    // Not awaited, so saving counts as finished without waiting for this dialog.
    void dialogBoxDisplay(text("clien_project_success", "Company/Client saved successfully."), 100);
  };
  return { form, isNew, client, registerType, store };
}

/** A new client with its first project, or one more project of an existing client. */
export function CreationForm(props: Props) {
  const { lists, clients } = props;
  const { form, isNew, client, registerType, store } = useCreationForm(props);
  // For a new client this stays undefined, and `NameField` takes the code from the form at the
  // moment of its check.
  const clientCode = isNew ? undefined : client.existing?.clientCode;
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
        <ExistingClientFields form={form} client={client} />
      )}
      <NameField form={form} field="projectcode" clientCode={clientCode} />
      <NameField form={form} field="projectname" clientCode={clientCode} />
      <EmergencyNumberField form={form} />
      <LocaleFields form={form} lists={lists} client={client.existing} />
      <RegisterTypeField form={form} client={client} />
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
