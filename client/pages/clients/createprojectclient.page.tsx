/*
 * Lets the user pick a register type, a client and a company, and shows the settings of what is
 * picked. The page's state holds only the wishes, as a register type and names; useSelection turns
 * them into loaded records on each render and falls back where a name finds nothing. Control runs
 * downwards: the type decides which clients are loaded, the client which projects, and both
 * together which panels appear. The pickers and the creation dialog all report back by replacing
 * the whole choice.
 */
import { NativeSelect, Text } from "@mantine/core";
import { useState } from "react";
import { asOperation } from "../../common/request/answer-texts";
import { useService } from "../../common/request/use-service";
import { contextAsNumbers, requestContext } from "../../common/signed-in/user";
import { text, textUnlessEnglish } from "../../common/texts/labels";
import { openInnerPage } from "../../frame/inner-page";
import { Permitted } from "../../frame/permitted";
import { DialogFrame } from "../../parts/dialog-frame";
import { clientOptions, projectOptions } from "../../parts/form/options";
import { Fields } from "../../parts/form/record-form";
import { ListPage, Panel } from "../../parts/list-page";
import { QueryError } from "../../parts/not-loaded";
import { ClientSettings } from "./client-settings";
import { CreationForm } from "./creation-form";
import { InviteCodes } from "./invite-codes";
import { root } from "./messages";
import { ProjectSettings } from "./project-settings";
import {
  type PickLists,
  type RegisterType,
  registerTypes,
  useClients,
  usePickLists,
  useProjects,
} from "./use-lists";

const title = text("clien_project", "Client and Company");

/**
 * Names are kept rather than records, so a choice survives the loading of a new list. If the new
 * list lacks the name, useSelection takes its fallback without the choice being cleared.
 */
interface Choice {
  /** Missing until the type of the own client is known. */
  registerType?: RegisterType;
  clientName?: string;
  projectName?: string;
}

/**
 * The clients of a register type and the projects of one. Until another is chosen, the first client counts, and the project
 * that the top bar names, else the first.
 */
function useSelection(chosen: Choice, isStart: boolean) {
  const { registerType } = chosen;
  const clients = useService(root, "getClientByRegType", registerType && { imode: "6", registerType }, {
    empty: [200],
    keepPrevious: true,
    ...asOperation("getClientByRegType", { refused: "Database Exception Occurred" }),
  });
  // An empty list and one that has not arrived look the same from here on. Where the difference
  // matters, the code asks clients.data instead.
  const clientList = clients.data?.clients ?? [];
  // Where two clients share a name, the first one is found. With an empty list there is no client
  // at all, and the settings stay away.
  const client = clientList.find(({ clientName }) => clientName === chosen.clientName) ?? clientList[0];
  // The page starts with the own client, so its projects need not wait for the lists.
  const projects = useProjects(isStart && !clients.data ? requestContext().clientId : client?.clientId);
  // Without a client the projects are still those of the one before.
  const projectList = (client || !clients.data ? projects.data?.projects : undefined) ?? [];
  // Taken as a number because the search below compares with ===, which would never match an id
  // held as a string.
  const { projectId: own } = contextAsNumbers();
  // The order matters. With projects A, B and C, the own one being B, a chosen C gives C; no
  // choice, or a name from another client, gives B; and if B is not in the list either, A.
  const project =
    projectList.find(({ projectName }) => projectName === chosen.projectName) ??
    projectList.find(({ projectId }) => projectId === own) ??
    projectList[0];
  // The queries are returned beside the lists because the page needs their errors and their
  // loading state too.
  return { clients, clientList, client, projects, projectList, project };
}

/**
 * The two differ: chosen is what was asked for, with gaps, and selection is what came of it. The
 * pickers show the selection but build the next choice from chosen.
 */
interface PickerProps {
  chosen: Choice;
  selection: ReturnType<typeof useSelection>;
  choose(choice: Choice): void;
}

/**
 * Client and project are looked up by the index of the selected option, so clientOptions and
 * projectOptions must give one option per entry, in the order of the list. Choosing a client drops
 * the project's name, so the new client starts with its default project; choosing a register type
 * or a project keeps the other names.
 */
function Pickers({ chosen, selection: { client, clientList, project, projectList }, choose }: PickerProps) {
  const { registerType } = chosen;
  return (
    <Fields columns>
      <NativeSelect
        id="selectSFTP"
        label={text("client_registerType", "Register Type")}
        data={registerTypes()}
        value={registerType}
        onChange={(event) => choose({ ...chosen, registerType: event.currentTarget.value as RegisterType })}
      />
      {client && (
        <NativeSelect
          id="selClient"
          label={text("default_client", "Client")}
          data={clientOptions(clientList)}
          value={client.clientId}
          onChange={(event) =>
            choose({
              registerType,
              clientName: clientList[event.currentTarget.selectedIndex]?.clientName,
            })
          }
        />
      )}
      {project && (
        <NativeSelect
          id="selProject"
          label={text("clien_project_projectname", "Company Name")}
          data={projectOptions(projectList)}
          value={project.projectId}
          onChange={(event) =>
            choose({
              ...chosen,
              projectName: projectList[event.currentTarget.selectedIndex]?.projectName,
            })
          }
        />
      )}
    </Fields>
  );
}

interface SettingsProps {
  selection: ReturnType<typeof useSelection>;
  registerType?: RegisterType;
  lists: PickLists;
  isOperator: boolean;
}

/**
 * The panels are keyed by id, so another client or project gets fresh controls and no half-made
 * change is carried over. The activation can be switched only by an operator, and not for the
 * client that the operator is signed in with.
 */
const Settings = ({ selection, registerType, lists, isOperator }: SettingsProps) => {
  const { client, projects, project } = selection;
  // A panel waits for those above it, which would push it down.
  if (!client) return null;
  // True once there is a project or the loading has ended. A client with no projects therefore
  // still gets its invite codes, but not while the projects are on their way.
  const hasProjects = project || !projects.isLoading;
  return (
    <>
      {registerType && (
        <Panel id="clientDiv" title={client.clientName}>
          <ClientSettings
            key={client.clientId}
            client={client}
            projectId={project?.projectId}
            registerType={registerType}
            lists={lists}
            maySwitch={isOperator && client.clientId !== requestContext().clientId}
          />
        </Panel>
      )}
      {project && registerType && (
        <Panel id="projectDiv" title={project.projectName}>
          <ProjectSettings
            key={project.projectId}
            project={project}
            registerType={registerType}
            lists={lists}
          />
        </Panel>
      )}
      {registerType === "INV" && hasProjects && (
        <InviteCodes projects={projects} projectId={project?.projectId} />
      )}
    </>
  );
};

function ClientsAndProjects() {
  const lists = usePickLists();
  const clients = useClients();
  const [choice, choose] = useState<Choice>({});
  // Until a type is chosen, that of the first client in the answer of useClients applies. It is
  // worked out on each render and not stored, so choice.registerType stays empty and still tells
  // that the page is at its start.
  const chosen = { ...choice, registerType: choice.registerType ?? clients.data?.clients[0]?.registerType };
  const [isAdding, setAdding] = useState(false);
  // The second argument ends the start: once a choice carries a register type, the projects follow
  // the selected client alone and no longer the signed-in one.
  const selection = useSelection(chosen, !choice.registerType);

  // Replaces the choice and does not merge it, so names picked earlier cannot mix with those just
  // saved.
  const show = (saved: Choice) => {
    setAdding(false);
    choose(saved);
  };

  // A failure of the pick lists is shown in place of errors from the other queries. The creation
  // form is mounted only when the clients have arrived, so the dialog can be open and empty until
  // then.
  return (
    <ListPage
      title={title}
      titleId="lblClientProject"
      add={{ label: textUnlessEnglish("client_company_val", "Add New User"), onClick: () => setAdding(true) }}
    >
      <Panel>
        <Pickers chosen={chosen} selection={selection} choose={choose} />
        <QueryError of={lists.failed ?? [clients, selection.clients, selection.projects]} />
        {selection.clients.data && !selection.client && (
          <Text c="dimmed" ta="center" py="xl" role="status">
            Client List is Empty
          </Text>
        )}
      </Panel>
      <Settings
        selection={selection}
        lists={lists}
        registerType={chosen.registerType}
        isOperator={clients.data?.mayFoundClients ?? false}
      />
      <DialogFrame
        id="addClientProject"
        size="md"
        titleId="lblEditUser"
        title={text("client_company_val", "Add Client/Company")}
        opened={isAdding}
        onClose={() => setAdding(false)}
        persistent
      >
        {clients.data && <CreationForm lists={lists} clients={clients.data} onSaved={show} />}
      </DialogFrame>
    </ListPage>
  );
}

// The page is a child of Permitted, so its hooks, and the requests they make, start only when
// Permitted renders it.
openInnerPage(
  <Permitted>
    <ClientsAndProjects />
  </Permitted>,
  title,
);
