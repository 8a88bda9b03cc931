import { and, eq, sql } from "drizzle-orm";
import type { FastifyInstance, FastifyRequest } from "fastify";
import { pageSandbox, wordCloudPage } from "../../contract/panels";
import { picturesPath } from "../../contract/roots";
import type { Db } from "../core/database";
import { limiter } from "../core/limiter";
import { prepared } from "../core/prepared";
import { isSameSecret, randomSecret, signatureOf } from "../core/secrets";
import { storedSecret } from "../identity/stored-secrets";
import { findCaller } from "../requests/access";
import type { Service } from "../requests/endpoints";
import { projectScope } from "../requests/scope";
import { projectGroup } from "../tables/clients";
import { pageRow, pageRowFile } from "../tables/dashboards";

const headers = {
  "Content-Security-Policy": `sandbox ${pageSandbox}; form-action 'none'; frame-ancestors 'self'`,
  "X-Content-Type-Options": "nosniff",
  "Cache-Control": "private, no-cache",
  Vary: "Sec-Fetch-Dest",
  // A page in its sandbox counts as a stranger, also where it asks for its own pictures with `crossorigin`.
  "Access-Control-Allow-Origin": "*",
};

/**
 * The dashboard's own policy lets no frame leave for another address, so links get a tab of their own. The comment in
 * front ends one that the page has left open.
 */
const linkScript = `<!----><script>addEventListener("click", ({ target }) => {
  const link = target.closest?.("a[href], area[href]");
  if (link && !/^(#|javascript:)/i.test(link.getAttribute("href"))) link.setAttribute("target", "_blank");
}, true)</script>`;

/** In UTF-16, which such a page begins by telling, the script would be a line of Chinese signs. */
const isUtf16 = (page: Buffer) => /^(fffe|feff)/.test(page.toString("hex", 0, 2));
const withLinkScript = (page: Buffer) =>
  isUtf16(page) ? page : Buffer.concat([page, Buffer.from(linkScript)]);

const keyHours = 12;

/** Opens one folder until its end: the frame of an uploaded page has no session to ask for the pictures beside it. */
function folderKey(secret: string, folder: string, end = Math.floor(Date.now() / 1000) + keyHours * 3600) {
  return `${end}-${signatureOf(secret, `${folder}\n${end}`)}`;
}

function isOpenedBy(key: string, secret: string, folder: string) {
  const end = Number.parseInt(key, 10);
  return end > Date.now() / 1000 && isSameSecret(key, folderKey(secret, folder, end));
}

const filesNamed = prepared((db) =>
  db
    .select({
      rowId: pageRowFile.rowId,
      contentType: pageRowFile.contentType,
      // Changes whenever the row does.
      version: sql<string>`${pageRowFile}.xmin::text`,
    })
    .from(pageRow)
    .innerJoin(pageRowFile, eq(pageRowFile.rowId, pageRow.id))
    .innerJoin(projectGroup, eq(projectGroup.id, pageRow.projectGroupId))
    .where(
      and(
        eq(projectGroup.id, sql.placeholder("groupId")),
        eq(projectGroup.projectId, sql.placeholder("projectId")),
        eq(pageRow.imageFileName, sql.placeholder("name")),
      ),
    )
    .limit(1),
);
async function findFile(db: Db, wanted: { projectId: number; groupId: number; name: string }) {
  const [file] = await filesNamed(db).execute(wanted);
  return file && { ...file, isPage: file.contentType.startsWith("text/html") };
}
type PanelFile = NonNullable<Awaited<ReturnType<typeof findFile>>>;

/** Reads files as they are sent. All who load one share its bytes, or a few slow readers would fill the memory. */
function fileReader(db: Db) {
  const shared = new Map<number, { version: string; bytes: WeakRef<Buffer> }>();
  const oneAtATime = limiter(1);
  return ({ rowId, version, isPage }: PanelFile) =>
    oneAtATime(async () => {
      const known = shared.get(rowId);
      const loaded = known?.version === version ? known.bytes.deref() : undefined;
      if (loaded) return loaded;
      const ofRow = eq(pageRowFile.rowId, rowId);
      const [file] = await db.select({ base64: pageRowFile.base64 }).from(pageRowFile).where(ofRow);
      const stored = Buffer.from(file?.base64 ?? "", "base64");
      const bytes = isPage ? withLinkScript(stored) : stored;
      shared.set(rowId, { version, bytes: new WeakRef(bytes) });
      return bytes;
    });
}

async function reaches(service: Service, request: FastifyRequest, clientId: number, projectId: number) {
  const caller = await findCaller(service, request, "responder");
  return caller?.clientId === clientId && (await projectScope(service.db, caller)).includes(projectId);
}

/** The uploaded pictures and pages of panels, for team leads and managers who reach their project. */
export async function servePanelFiles(app: FastifyInstance, service: Service) {
  const { db } = service;
  const secret = await storedSecret(db, "panel-folder-key", randomSecret);
  const read = fileReader(db);
  app.get(`/${picturesPath}${wordCloudPage}`, (_request, reply) =>
    reply.redirect("/CVoxtrelApp/pages/wordcloud"),
  );
  app.get<{ Params: { folder: string; "*": string } }>(
    `/${picturesPath}client:folder(^\\d+_\\d+_\\d{1,9}$)/*`,
    async (request, reply) => {
      const { folder, "*": path } = request.params;
      const [clientId = 0, projectId = 0, groupId = 0] = folder.split("_").map(Number);
      const [, key, name = ""] = /^(?:(\d{10}-[\w-]{43})\/)?(.*)$/s.exec(path) ?? [];
      const mayRead = () => reaches(service, request, clientId, projectId);
      const hasKey = key !== undefined && isOpenedBy(key, secret, folder);
      const file = hasKey || (await mayRead()) ? await findFile(db, { projectId, groupId, name }) : undefined;
      if (!file) return reply.code(404).send();
      if (file.isPage) {
        const place = request.headers["sec-fetch-dest"];
        // At an address of its own it would pass for a page of the service, and could ask for a password.
        if (place && place !== "iframe")
          return reply.code(403).type("text/plain").send("This panel opens in the dashboard only.");
        const folderPath = `/${picturesPath}client${folder}/`;
        if (!hasKey)
          return reply.redirect(`${folderPath}${folderKey(secret, folder)}/${encodeURIComponent(name)}`);
        // Without https, browsers do not tell the place.
        if (!place && !(await mayRead())) return reply.code(404).send();
      }
      return reply
        .type(file.contentType)
        .headers(headers)
        .send(await read(file));
    },
  );
}
