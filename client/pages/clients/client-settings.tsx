/*
 * Shows the settings of one client and saves each of them by itself, as soon as its control calls
 * onSave. The controls get the stored value from the client passed in; the save functions build
 * the request body, word the question and hand both to save, with confirmed describing the dialog.
 * What save returns goes back to the control. Nothing is kept in state here, so new values can
 * only come in through the props.
 */
import type { Answer } from "../../../contract/subjects";
import { save } from "../../common/request/save";
import { text, textUnlessEnglish } from "../../common/texts/labels";
import { none, withPlaceholder } from "../../parts/form/options";
import { Fields } from "../../parts/form/record-form";
import { root } from "./messages";
import { confirmed, FlagSetting, ListSetting, ReadOnly } from "./setting";
import type { PickLists, RegisterType } from "./use-lists";

/**
 * Required lifts the optional mark from the answer's own keys, so that clients can be indexed. It
 * does not reach into the single client, whose optional fields stay optional.
 */
type Client = Required<Answer<typeof root, "getClientByRegType">>["clients"][number];

/**
 * The register type goes out only with country and language, the project only with the activation.
 * Without a project the activation is still saved, see setClientActivation.
 */
interface Props {
  client: Client;
  projectId?: number;
  registerType: RegisterType;
  lists: PickLists;
  /** Only the operator switches clients, and never the own one. */
  maySwitch: boolean;
}

function savePlace(
  { client: { clientId, clientName }, registerType }: Props,
  change: { countryId: string } | { languageId: string },
  dialog: string,
  question: string,
) {
  const names = { clientId: String(clientId), clientName, clientCode: clientName };
  // Both names go out as the text "null", whatever is chosen. The choice itself travels as the id
  // in change, and the callers pass one id at a time, so country and language are saved
  // separately.
  const unread = { countryName: "null", language: "null", registerType };
  // The client's name and the question mark are added here, so a translation of the question has
  // to end just before the name.
  const how = confirmed(dialog, `${question} ${clientName}?`, "setCountryAndLangByClient");
  return save(root, "setCountryAndLangByClient", { ...names, ...unread, ...change }, how);
}

/**
 * The default stands in when no project is selected: the body then carries projectId "-1", as a
 * string like the other ids.
 */
function setClientActivation({ client, projectId = -1 }: Props, clientActivationFlag: "Y" | "N") {
  const body = { clientId: String(client.clientId), projectId: String(projectId), clientActivationFlag };
  const question = text(
    "confirmClientActivationLbl",
    "Are you sure you want to change the Client Activate/Deactivate status?",
  );
  const how = confirmed("Confirm_ClientActivation", question, "setClientActivation");
  return save(root, "setClientActivation", body, how);
}

function setPassResetQueActivation({ client }: Props, isPassResetQue: "Y" | "N") {
  // The activation is sent along unchanged, as the client was loaded with it; only isPassResetQue
  // holds the new flag.
  const body = { clientId: String(client.clientId), isPassResetQue, clientActivationFlag: client.active };
  const question = text(
    "passResetQueActivationLblm",
    "Are you sure you want to change the Password-Reset Questions Status?",
  );
  const how = confirmed("Confirm_PassResQueActivation", question, "setPassResetQueActivation");
  return save(root, "setPassResQueActivation", body, how);
}

export function ClientSettings(props: Props) {
  // A country or language id that is missing or 0 becomes none below, which makes the list show
  // its placeholder instead of an entry.
  const { client, lists, maySwitch } = props;
  const askCountry = text("reset_country", " Are you sure you want to change the Country for Client");
  const askLanguage = text("reset_language", " Are you sure you want to change the Language for Client");
  return (
    <Fields columns>
      <ReadOnly
        id="selClientCode"
        label={text("default_clientcode", "Client Code")}
        value={client.clientCode}
      />
      <ListSetting
        id="selProjectCountry"
        label={text("client_country", "Country")}
        choices={withPlaceholder(text("country_selectccodeplaceholder", "Select Country"), lists.countries)}
        stored={String(client.countryId || none)}
        onSave={(countryId) => savePlace(props, { countryId }, "Confirm_ResetCountry", askCountry)}
      />
      <ListSetting
        id="selProjectLanguage"
        label={text("default_language", "Language")}
        choices={withPlaceholder(text("language_selectccodeplaceholder", "Select Language"), lists.languages)}
        stored={String(client.languageId || none)}
        onSave={(languageId) => savePlace(props, { languageId }, "Confirm_ResetLanguage", askLanguage)}
      />
      <FlagSetting
        id="editClientActivation"
        label={textUnlessEnglish("default_client", "Is Client")}
        disabled={!maySwitch}
        stored={client.active}
        onSave={(flag) => setClientActivation(props, flag)}
      />
      <FlagSetting
        id="passResetQueActivation"
        label={textUnlessEnglish("lblForgotPasswordQuestions", "Is Password-Reset Que.")}
        stored={client.isPassResetQue}
        onSave={(flag) => setPassResetQueActivation(props, flag)}
      />
    </Fields>
  );
}
