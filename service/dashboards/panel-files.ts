import { and, eq } from "drizzle-orm";
import type { FastifyInstance } from "fastify";
import { wordCloudPage } from "../../contract/panels";
import { picturesPath } from "../../contract/roots";
import { findCaller } from "../requests/access";
import type { Service } from "../requests/endpoints";
import { projectScope } from "../requests/scope";
import { projectGroup } from "../tables/clients";
import { pageRow, pageRowFile } from "../tables/dashboards";

/**
 * Whatever a panel asks for stays in it: it sends no form, reaches no server and runs no script, since one could reach
 * others by WebRTC, which no policy stops. The dashboard's own policy keeps the frame from leaving for another address.
 */
const panelPolicy = [
  "sandbox",
  "default-src 'none'",
  "style-src 'unsafe-inline'",
  "img-src data:",
  "font-src data:",
  "form-action 'none'",
  "base-uri 'none'",
  "frame-ancestors 'self'",
].join("; ");

/** The uploaded pictures and pages of panels, for those who reach their project. */
export function servePanelFiles(app: FastifyInstance, service: Service) {
  const { db } = service;
  app.get(`/${picturesPath}${wordCloudPage}`, (_request, reply) =>
    reply.redirect("/CVoxtrelApp/pages/wordcloud"),
  );
  app.get<{ Params: { folder: string; "*": string } }>(
    `/${picturesPath}client:folder(^\\d+_\\d+_\\d{1,9}$)/*`,
    async (request, reply) => {
      const [clientId, projectId = 0, groupId = 0] = request.params.folder.split("_").map(Number);
      const caller = await findCaller(service, request);
      const name = request.params["*"];
      const mayRead =
        caller && caller.clientId === clientId && (await projectScope(db, caller)).includes(projectId);
      if (!mayRead || name.includes("\0")) return reply.code(404).send();
      const [file] = await db
        .select({ contentType: pageRowFile.contentType, base64: pageRowFile.base64 })
        .from(pageRow)
        .innerJoin(pageRowFile, eq(pageRowFile.rowId, pageRow.id))
        .innerJoin(projectGroup, eq(projectGroup.id, pageRow.projectGroupId))
        .where(
          and(
            eq(projectGroup.id, groupId),
            eq(projectGroup.projectId, projectId),
            eq(pageRow.imageFileName, name),
          ),
        )
        .limit(1);
      if (!file) return reply.code(404).send();
      const place = request.headers["sec-fetch-dest"];
      // At an address of its own it would pass for a page of the service, and could ask for a password.
      if (file.contentType.startsWith("text/html") && place && place !== "iframe")
        return reply.code(403).type("text/plain").send("This panel opens in the dashboard only.");
      return reply
        .type(file.contentType)
        .header("Content-Security-Policy", panelPolicy)
        .header("X-Content-Type-Options", "nosniff")
        .header("Cache-Control", "private, no-cache")
        .header("Vary", "Sec-Fetch-Dest")
        .send(Buffer.from(file.base64, "base64"));
    },
  );
}
