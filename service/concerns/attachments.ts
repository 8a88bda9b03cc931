/*
 * Registers the route that sends a concern's attachment. It looks up the caller and the concern
 * holding the named file, lets concernFor decide whether this caller may see it, and only then
 * sends the file.
 */
import type { FastifyInstance } from "fastify";
import { picturesPath } from "../../contract/roots";
import { Refusal } from "../core/refusal";
import { findCaller } from "../requests/access";
import type { Service } from "../requests/endpoints";
import { concernOfAttachment } from "./conversation-queries";
import { concernFor } from "./shared";

/** Pictures and documents of concerns. To everybody else they do not exist. */
export function serveAttachments(app: FastifyInstance, service: Service) {
  const { db, files } = service;
  app.get<{ Params: { name: string } }>(`/${picturesPath}poi/:name`, async (request, reply) => {
    const { name } = request.params;
    const caller = await findCaller(service, request);
    const concernId = await concernOfAttachment(db, name);
    try {
      if (!caller || !concernId) return reply.code(404).send();
      await concernFor(db, caller, concernId);
    } catch (error) {
      // A refusal answers like an unknown name, so the 404 does not tell that the file exists.
      if (error instanceof Refusal) return reply.code(404).send();
      throw error;
    }
    return files.send(db, reply, name);
  });
}
