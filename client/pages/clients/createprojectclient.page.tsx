import { Button, NativeSelect, Text } from "@mantine/core";
import { IconPlus } from "@tabler/icons-react";
import { useState } from "react";
import { text } from "../../common/labels";
import { operationFailed } from "../../common/request/answer-texts";
import { useService } from "../../common/request/use-service";
import { openInnerPage } from "../../frame/inner-page";
import { AdminOnly } from "../../parts/admin-only";
import { DialogFrame } from "../../parts/dialog-frame";
import { Fields } from "../../parts/form/record-form";
import { ListPage, Panel } from "../../parts/list-page";
import { NotLoaded } from "../../parts/not-loaded";
import { CreationForm, registerTypes } from "./creation-form";
import { InviteCodes } from "./invite-codes";
import { root } from "./result";
import { ClientSettings, ProjectSettings, type RegisterType } from "./settings";
import { options, usePickLists, useProjects } from "./use-lists";

const title = text("clien_project", "Client and Project");

interface Choice {
  registerType: RegisterType;
  clientName?: string;
  projectId?: number;
}

function ClientsAndProjects() {
  const lists = usePickLists();
  const [chosen, choose] = useState<Choice>({ registerType: "SFTP" });
  const [isAdding, setAdding] = useState(false);
  const { registerType } = chosen;
  const clients = useService(
    root,
    "getClientByRegType",
    { imode: "6", registerType },
    {
      empty: [200],
      texts: { refused: "Database Exception Occurred", failure: operationFailed("getClientByRegType") },
    },
  );
  const clientList = clients.data?.clients ?? [];
  const client = clientList.find(({ clientName }) => clientName === chosen.clientName) ?? clientList[0];
  const projects = useProjects(client?.clientId);
  const projectList = projects.data?.projects ?? [];
  const project = projectList.find(({ projectId }) => projectId === chosen.projectId) ?? projectList[0];
  const failed = lists.failed ?? [clients, projects].find((query) => query.error);
  const show = (type: RegisterType, clientName: string) => {
    setAdding(false);
    choose({ registerType: type, clientName });
  };

  return (
    <ListPage
      title={title}
      actions={
        <Button leftSection={<IconPlus size={18} />} onClick={() => setAdding(true)}>
          Add New User
        </Button>
      }
    >
      <Panel>
        <Fields columns>
          <NativeSelect
            id="selectSFTP"
            label={text("client_registerType", "Register Type")}
            data={registerTypes()}
            value={registerType}
            onChange={(event) => choose({ registerType: event.currentTarget.value as RegisterType })}
          />
          {client && (
            <NativeSelect
              id="selClient"
              label={text("default_client", "Client")}
              data={options(clientList, (one) => [one.clientId, one.clientName])}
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
              data={options(projectList, (one) => [one.projectId, one.projectName])}
              value={project.projectId}
              onChange={(event) => choose({ ...chosen, projectId: Number(event.currentTarget.value) })}
            />
          )}
        </Fields>
        {failed && <NotLoaded message={failed.error} onRetry={failed.reload} />}
        {clients.data && !client && (
          <Text c="dimmed" ta="center" py="xl" role="status">
            Client List is Empty
          </Text>
        )}
      </Panel>
      {client && (
        <Panel id="clientDiv" title={client.clientName}>
          <ClientSettings
            key={client.clientId}
            client={client}
            projectId={project?.projectId}
            registerType={registerType}
            lists={lists}
          />
        </Panel>
      )}
      {project && (
        <Panel id="projectDiv" title={project.projectName}>
          <ProjectSettings
            key={project.projectId}
            project={project}
            registerType={registerType}
            lists={lists}
          />
        </Panel>
      )}
      {registerType === "INV" && <InviteCodes projectId={project?.projectId} />}
      <DialogFrame
        id="addClientProject"
        size="md"
        title={text("client_company_val", "Add Client/Company")}
        opened={isAdding}
        onClose={() => setAdding(false)}
        persistent
      >
        <CreationForm lists={lists} onSaved={show} />
      </DialogFrame>
    </ListPage>
  );
}

openInnerPage(
  <AdminOnly>
    <ClientsAndProjects />
  </AdminOnly>,
  title,
);
