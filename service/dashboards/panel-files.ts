import { Readable } from "node:stream";
import { and, eq, like, sql } from "drizzle-orm";
import type { FastifyInstance } from "fastify";
import { pageSandbox, wordCloudPage } from "../../contract/panels";
import { picturesPath } from "../../contract/roots";
import { type Db, single } from "../core/database";
import { findCaller } from "../requests/access";
import type { Service } from "../requests/endpoints";
import { projectScope } from "../requests/scope";
import { projectGroup } from "../tables/clients";
import { pageRow, pageRowFile } from "../tables/dashboards";

const pagePolicy = `sandbox ${pageSandbox}; form-action 'none'; frame-ancestors 'self'`;

/** The dashboard's own policy lets no frame leave for another address, so links get a tab of their own. */
const linkScript = `<script>addEventListener("click", ({ target }) => {
  const link = target.closest?.("a[href], area[href]");
  if (link && !/^(#|javascript:)/i.test(link.getAttribute("href"))) link.setAttribute("target", "_blank");
}, true)</script>`;

const pictureUse = /(\b(?:src\s*=|url\()\s*)(?:(["'])(.*?)\2|([^\s"'>)]+))/gi;

/** How much text a page's pictures may add to it: a large one that it shows a hundred times would fill the memory. */
const maxPictureText = 32 * 1024 * 1024;

/** A group's pictures by their names, as a page may write them. */
async function picturesOf(db: Db, groupId: number) {
  const pictures = await db
    .select({
      rowId: pageRow.id,
      name: pageRow.imageFileName,
      contentType: pageRowFile.contentType,
      size: sql<number>`length(${pageRowFile.base64})`,
    })
    .from(pageRow)
    .innerJoin(pageRowFile, eq(pageRowFile.rowId, pageRow.id))
    .where(and(eq(pageRow.projectGroupId, groupId), like(pageRowFile.contentType, "image/%")));
  return new Map(
    pictures.flatMap((picture) => {
      const name = picture.name ?? "";
      // Byte for byte, since the page may have any encoding.
      const written = [Buffer.from(name).toString("latin1"), encodeURI(name)];
      return written.map((name) => [name, picture] as const);
    }),
  );
}

async function base64Of(db: Db, rowId: number) {
  const ofRow = eq(pageRowFile.rowId, rowId);
  return single(await db.select({ base64: pageRowFile.base64 }).from(pageRowFile).where(ofRow)).base64;
}

async function* withPictures(db: Db, groupId: number, page: string) {
  const pictures = await picturesOf(db, groupId);
  let done = 0;
  let room = maxPictureText;
  for (const use of page.matchAll(pictureUse)) {
    const [all, start = "", quote = "", quoted, bare = ""] = use;
    const picture = pictures.get((quoted ?? bare).replace(/^\.\//, ""));
    if (!picture || picture.size > room) continue;
    const { rowId, contentType, size } = picture;
    yield `${page.slice(done, use.index)}${start}${quote}data:${contentType};base64,`;
    yield await base64Of(db, rowId);
    yield quote;
    done = use.index + all.length;
    room -= size;
  }
  yield page.slice(done);
}

/** Behind the document type: without one in front, browsers lay a page out as their oldest ancestors did. */
function withLinkScript(page: string) {
  const type = page.search(/<!doctype/i);
  const start = type < 0 ? 0 : page.indexOf(">", type) + 1;
  return page.slice(0, start) + linkScript + page.slice(start);
}

/** An uploaded page, with the group's pictures in it: its frame has no session to ask for them. */
async function* completed(db: Db, groupId: number, page: Buffer) {
  for await (const part of withPictures(db, groupId, withLinkScript(page.toString("latin1"))))
    yield Buffer.from(part, "latin1");
}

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
      const isPage = file.contentType.startsWith("text/html");
      const place = request.headers["sec-fetch-dest"];
      // At an address of its own it would pass for a page of the service, and could ask for a password.
      if (isPage && place && place !== "iframe")
        return reply.code(403).type("text/plain").send("This panel opens in the dashboard only.");
      const content = Buffer.from(file.base64, "base64");
      return reply
        .type(file.contentType)
        .header("Content-Security-Policy", pagePolicy)
        .header("X-Content-Type-Options", "nosniff")
        .header("Cache-Control", "private, no-cache")
        .header("Vary", "Sec-Fetch-Dest")
        .send(isPage ? Readable.from(completed(db, groupId, content)) : content);
    },
  );
}
