import type { clients } from "../../contract/clients";
import type { Handlers } from "../core/endpoints";
import * as queries from "./queries";

export const clientHandlers: Handlers<typeof clients> = {
  restAdminWsUrl: {
    loadClients: async ({ db, caller }) => ({ clients: await queries.ownClient(db, caller.clientId) }),
    // -1 asks for all projects of the organisation; it is granted to its administrators.
    loadProjects: async ({ db, caller, body }) => ({
      projects:
        body.userId === -1 && caller.isAdmin
          ? await queries.projectsOfClient(db, caller.clientId)
          : await queries.projectsOfMember(db, caller.userId),
    }),
    loadProjectGroups: async ({ db, caller, body }) => ({
      projects: await queries.groupsOfProject(db, body.projectId, caller.clientId),
    }),
  },
};
