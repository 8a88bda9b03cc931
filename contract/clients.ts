import { Type } from "@sinclair/typebox";
import { endpoint, Id, list } from "./endpoint";

export const clients = {
  restAdminWsUrl: {
    loadClients: endpoint(
      "signedIn",
      {},
      { clients: list(Type.Object({ clientId: Id, clientName: Type.String() })) },
    ),
    loadProjects: endpoint(
      "signedIn",
      { userId: Id, clientId: Id, projectId: Id },
      { projects: list(Type.Object({ projectId: Id, projectName: Type.String(), clientId: Id })) },
    ),
    loadProjectGroups: endpoint(
      "signedIn",
      { projectId: Id },
      {
        projects: list(
          Type.Object({ projectGroupId: Id, projectGroupName: Type.String(), htmlName: Type.String() }),
        ),
      },
    ),
  },
};
