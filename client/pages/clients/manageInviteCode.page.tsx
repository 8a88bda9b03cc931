/*
 * Renders a page on which a client and one of its projects are picked, and hands that project to
 * the panel of invite codes. The answer about clients gives a first client, the client decides
 * which projects are asked for, and the project follows from both. State holds nothing but
 * explicit picks, and the rest is worked out anew in each render.
 */
import { NativeSelect } from "@mantine/core";
import { useState } from "react";
import { asOperation } from "../../common/request/answer-texts";
import { useService } from "../../common/request/use-service";
import { contextAsNumbers } from "../../common/signed-in/user";
import { text } from "../../common/texts/labels";
import { openInnerPage } from "../../frame/inner-page";
import { Permitted } from "../../frame/permitted";
import { clientOptions, projectOptions, withPlaceholder } from "../../parts/form/options";
import { Fields } from "../../parts/form/record-form";
import { ListPage, Panel } from "../../parts/list-page";
import { InviteCodes } from "./invite-codes";
import { root } from "./messages";
import { useProjects } from "./use-lists";

const title = text("menu_invite_codes", "Invite Codes");

function ManageInviteCode() {
  const clients = useService(root, "loadClients", {}, asOperation("getClients"));
  // Each pick replaces the whole object. Picking a client therefore drops the project picked under
  // the former one, while picking a project stores the client with it.
  const [chosen, choose] = useState<{ clientId?: number; projectId?: number }>({});
  const own = contextAsNumbers();
  // The own client is the first of the list, so its projects need not wait for that.
  const first = clients.data ? clients.data.clients[0]?.clientId : own.clientId;
  const clientId = chosen.clientId ?? first;
  const projects = useProjects(clientId);
  const [other] = projects.data?.projects ?? [];
  // The caller's own project is preselected only under the own client, even before the projects
  // have arrived. With own client 7 and project 12 that gives 12, while client 9 with the loaded
  // projects 31 and 32 gives 31.
  const projectId = chosen.projectId ?? (clientId === own.clientId ? own.projectId : other?.projectId);
  const options = projectOptions(projects.data?.projects);
  return (
    <ListPage title={title}>
      <Panel>
        <Fields columns>
          <NativeSelect
            id="selClient"
            label={text("default_client", "Client")}
            data={clientOptions(clients.data?.clients)}
            error={clients.error}
            value={clientId ?? ""}
            onChange={(event) => choose({ clientId: Number(event.currentTarget.value) })}
          />
          <NativeSelect
            id="selProject"
            label={text("clien_project_projectname", "Company Name")}
            data={
              options.length > 0 ? options : withPlaceholder(text("projectPlaceholder", "Select Company"), [])
            }
            error={projects.error}
            value={projectId ?? -1}
            onChange={(event) => choose({ clientId, projectId: Number(event.currentTarget.value) })}
          />
        </Fields>
      </Panel>
      <InviteCodes projects={projects} projectId={projectId} isOlder />
    </ListPage>
  );
}

openInnerPage(
  <Permitted>
    <ManageInviteCode />
  </Permitted>,
  title,
);
