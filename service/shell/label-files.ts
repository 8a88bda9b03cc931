import type { FastifyInstance } from "fastify";
import { endpointPath, messagesPath } from "../../contract/roots";
import { languages, shippedLabels } from "../reference/languages";

/** What the label upload of another server calls here: it signs its administrator in first. */
const calledFromOthers = ["authenticateByUsername", "saveLanguageLabel"].map((name) =>
  endpointPath("restAdminWsUrl", name),
);

/** Serves the shipped label files, and lets pages of other servers read them and upload theirs. */
export function serveLabels(app: FastifyInstance) {
  // Safe for any page: it gets nothing without a token of its own, and cookies do not travel with such a call.
  app.addHook("onRequest", async (request, reply) => {
    if (calledFromOthers.includes(request.url)) reply.header("Access-Control-Allow-Origin", "*");
  });
  for (const url of calledFromOthers)
    app.options(url, (_request, reply) =>
      reply.code(204).header("Access-Control-Allow-Headers", "Authorization, Realm, Content-Type").send(),
    );

  app.get<{ Params: { file: string } }>(`/${messagesPath}:file`, (request, reply) => {
    const language = languages.find(({ code }) => request.params.file === `messages_${code}.json`);
    const labels = language && shippedLabels(language.code);
    if (!labels) return reply.code(404).send();
    return reply.header("Access-Control-Allow-Origin", "*").header("Cache-Control", "no-cache").send(labels);
  });
}
