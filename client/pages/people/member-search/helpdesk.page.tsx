/*
 * Searches members by a criterion that the service supplies and that decides which inputs appear
 * and which are required. useHelpDeskSearch holds the form, the pick lists and the search;
 * Criteria draws the inputs from it and CellGrid the results. Changing the criterion or the client
 * also resets the search, so that old rows do not stand under new choices. For one criterion the
 * grid also offers to send support credentials to the client found.
 */
import { Button } from "@mantine/core";
import { useForm } from "@mantine/form";
import { IconMail } from "@tabler/icons-react";
import { asOperation } from "../../../common/request/answer-texts";
import { save } from "../../../common/request/save";
import { useService } from "../../../common/request/use-service";
import { showError } from "../../../common/screen/dialogs";
import { openInnerPage } from "../../../frame/inner-page";
import { none, toOptions } from "../../../parts/form/options";
import { ListPage } from "../../../parts/list-page";
import { administration, configuration, saveOptions } from "../messages";
import { Picker, useClients, useProjects } from "../pickers";
import { CellGrid } from "./cell-grid";
import { cellOf, noDetails, useCellSearch } from "./cell-search";
import { SearchForm } from "./search-form";

type Input = "client" | "project" | "details";
/** What each type of criterion shows and needs. Any other type shows everything and needs nothing. */
const inputsByType: Record<number, Input[]> = {
  1: ["details"],
  2: ["client", "project"],
  3: ["client"],
  4: [],
  5: ["client", "project", "details"],
};
/**
 * Keyed by Input, so the compiler demands a message for every input that can be required.
 */
const missing: Record<Input, string> = {
  client: "Please select client first.",
  project: "Please select project first.",
  details: "Please enter First Name or Last Name or Email Id or Login Name.",
};
const detailLabels = {
  firstname: "First name",
  lastname: "Last name",
  email: "Email Id",
  loginname: "Login name",
};

/**
 * The default applies when the row has no CLIENTID cell, since cellOf then gives undefined. The
 * question is passed along as ask, and reload is switched off for this save.
 */
function sendCredentialsToUser(clientId = none) {
  const texts = {
    100: "Support credentials sent successfully",
    201: "No Support users found for selected client",
    refused: "Process fail",
  };
  const ask = "Do you want to send credentials to selected Client?";
  return save(
    configuration,
    "sendSupportCredentials",
    { clientId },
    { ...saveOptions("sendSupportCredentials", texts), ask, reload: false },
  );
}

/** The criteria, which inputs the chosen one shows, and the search itself. */
function useHelpDeskSearch() {
  const criteria = useService(administration, "getHelpDesk", {}, asOperation("getHelpDesk"));
  const form = useForm({ initialValues: { ...noDetails, imode: none, clientId: none, projectId: none } });
  // Taking the three choices out leaves exactly the four text fields in details, which are checked
  // and sent as a group.
  const { imode, clientId, projectId: picked, ...details } = form.values;
  // The form keeps the choice as a string while the service sends a number, hence the conversion
  // before comparing.
  const criterion = criteria.data?.helpDeskSearchInfo.find((entry) => String(entry.imode) === imode);
  // Without a criterion the lookup uses 0, which has no entry, and gives undefined. That differs
  // from the empty list of type 4: undefined shows all inputs, an empty list shows none.
  const needed = inputsByType[criterion?.type ?? 0];
  const shows = (input: Input) => needed?.includes(input) ?? true;
  const clients = useClients();
  // While the project input is not shown, the hook gets no client, so projects are not listed for
  // a choice the user cannot make.
  const projects = useProjects(shows("project") ? clientId : none, picked);
  const search = useCellSearch();
  // Merges the given values into the form and calls send without a body, as CellGrid draws nothing
  // while there is none.
  const choose = (values: Partial<typeof form.values>) => {
    form.setValues(values);
    search.send();
  };
  // Checks the criterion first, then its required inputs, and searches only when nothing is
  // lacking.
  const searchDetails = () => {
    if (!criterion) return showError("Please select search Criteria.");
    // The project is judged by projects.value, the same value that is sent, and not by the raw
    // form field. One filled text field is enough for details.
    const has = {
      client: clientId !== none,
      project: projects.value !== none,
      details: Object.values(details).some(Boolean),
    };
    // The order of the list decides which message comes first: for type 5 with nothing filled in,
    // the user is asked for the client, then the project, then the details.
    const lacking = needed?.find((input) => !has[input]);
    return lacking
      ? showError(missing[lacking])
      : search.send({ imode, ...details, clientId, projectId: projects.value });
  };
  return { criteria, criterion, form, shows, clients, projects, search, choose, searchDetails };
}

function Criteria({
  criteria,
  form,
  shows,
  clients,
  projects,
  choose,
  searchDetails,
}: ReturnType<typeof useHelpDeskSearch>) {
  // A new criterion clears the client as well, whereas a new client keeps the criterion. The
  // project picker also waits for a client, and changing the project leaves the shown results
  // alone.
  const { imode, clientId } = form.values;
  return (
    <SearchForm
      form={form}
      detailLabels={shows("details") ? detailLabels : undefined}
      onSearch={searchDetails}
      onClear={() => choose(form.getInitialValues())}
    >
      <Picker
        label="Search Criteria"
        placeholder="Select Criteria"
        query={criteria}
        options={toOptions(criteria.data?.helpDeskSearchInfo, (entry) => [entry.imode, entry.description])}
        value={imode}
        onChange={(value) => choose({ imode: value, clientId: none })}
      />
      {shows("client") && (
        <Picker {...clients} value={clientId} onChange={(value) => choose({ clientId: value })} />
      )}
      {shows("project") && clientId !== none && (
        <Picker
          label="Select Project"
          {...projects}
          onChange={(value) => form.setFieldValue("projectId", value)}
        />
      )}
    </SearchForm>
  );
}

function HelpDesk() {
  const helpDesk = useHelpDeskSearch();
  const { criterion, search } = helpDesk;
  // Both the criterion and its type must match. The client is read from the first result row on
  // click; CellGrid shows the toolbar only when there are rows, so that row exists by then.
  const sendButton = criterion?.imode === 4 && criterion.type === 3 && (
    <Button
      variant="light"
      leftSection={<IconMail size={18} />}
      onClick={() => sendCredentialsToUser(cellOf(search.query.data?.row?.[0], "CLIENTID"))}
    >
      Send credentials
    </Button>
  );
  return (
    <ListPage title="Help Desk">
      <Criteria {...helpDesk} />
      <CellGrid search={search} pageSize={100} pageSizes toolbar={sendButton} />
    </ListPage>
  );
}

openInnerPage(<HelpDesk />, "Help Desk");
