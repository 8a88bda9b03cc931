/*
 * Keeps generated files on disk under random keys, each with a database row for its owner, name
 * and age. Storing gives a URL with the key. Serving finds the row by key, owner and age before it
 * reads the file, and the clean-up removes rows and files once the same hour has passed.
 */
import { randomBytes } from "node:crypto";
import { rm } from "node:fs/promises";
import { extname, join } from "node:path";
import { and, eq, gt, lte } from "drizzle-orm";
import type { FastifyInstance, FastifyRequest } from "fastify";
import type { Config } from "../core/config";
import type { Db } from "../core/database";
import { Refusal } from "../core/refusal";
import { generatedFile } from "../tables/files";
import { readStored, storeFile } from "./storage";

const path = "resources/generated/";
export interface FileStore {
  db: Db;
  config: Config;
}
const folderOf = ({ config }: FileStore) => join(config.dataDir, "generated");
const anHourAgo = () => new Date(Date.now() - 3600_000);

/** Pages of ours may read a report, and print it as a whole. It runs no scripts. */
export const reportPolicy = "sandbox allow-same-origin; default-src 'none'; style-src 'unsafe-inline'";

/**
 * The keys are compared with the ending as it stands in the name, in lower case and with its dot.
 * Any other ending is sent as plain bytes.
 */
const contentTypes: Record<string, string> = {
  ".csv": "text/csv; charset=utf-8",
  ".html": "text/html; charset=utf-8",
  ".pdf": "application/pdf",
  ".xls": "application/vnd.ms-excel",
  ".xlsx": "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet",
};

/** Fetch one row more than this, and pass the number to `assertExportable`. */
export const maxExportRows = 20_000;

/**
 * Exactly 20,000 rows pass and 20,001 do not. A query cut off at 20,000 could not show that there
 * was more, hence the extra row.
 */
export function assertExportable(rowCount: number) {
  if (rowCount > maxExportRows)
    throw new Refusal(400, "This is more than 20,000 rows. Please narrow it down.");
}

/**
 * Stores a file for the caller alone and returns its URL. The extension of `name` sets its type. Not inside a
 * transaction.
 */
export async function storeGeneratedFile(
  service: FileStore,
  caller: { userId: number },
  name: string,
  content: Buffer | string,
): Promise<string> {
  // 18 bytes make 36 hexadecimal digits, which the pattern of the route accepts.
  const key = randomBytes(18).toString("hex");
  // Each run of other characters becomes one "_", so "../a.csv" turns into ".._a.csv". Cutting
  // from the front keeps the ending, which sets the type.
  const safeName = name.replace(/[^\p{L}\p{M}\p{Join_C}\p{N}._ -]+/gu, "_").slice(-80);
  // The row comes first, so that the clean-up finds every file.
  await service.db.insert(generatedFile).values({ key, accountId: caller.userId, name: safeName });
  await storeFile(join(folderOf(service), key), content);
  return `${service.config.publicUrl}${path}${key}/${encodeURIComponent(safeName)}`;
}

export function serveGeneratedFiles(
  app: FastifyInstance,
  service: FileStore,
  findCaller: (request: FastifyRequest) => Promise<{ userId: number } | undefined>,
) {
  // Only the key finds the file. The name at the end of the URL is not looked at, and the one sent
  // comes from the row.
  app.get<{ Params: { key: string } }>(`/${path}:key(^[0-9a-f]+$)/*`, async (request, reply) => {
    const caller = await findCaller(request);
    if (!caller) return reply.code(404).send();
    const [file] = await service.db
      .select()
      .from(generatedFile)
      .where(
        and(
          eq(generatedFile.key, request.params.key),
          eq(generatedFile.accountId, caller.userId),
          gt(generatedFile.createdAt, anHourAgo()),
        ),
      );
    // A row may have no file yet, or none at all if writing failed. That reads as not found, too.
    const content = file && (await readStored(join(folderOf(service), file.key)));
    if (!content) return reply.code(404).send();
    const ending = extname(file.name);
    const disposition = [".html", ".pdf"].includes(ending) ? "inline" : "attachment";
    if (ending === ".html") reply.header("Content-Security-Policy", reportPolicy);
    return reply
      .type(contentTypes[ending] ?? "application/octet-stream")
      .header("Content-Disposition", `${disposition}; filename*=UTF-8''${encodeURIComponent(file.name)}`)
      .header("Cache-Control", "private, no-store")
      .header("X-Content-Type-Options", "nosniff")
      .send(content);
  });
}

export async function deleteOldGeneratedFiles(service: FileStore) {
  const old = await service.db
    .delete(generatedFile)
    .where(lte(generatedFile.createdAt, anHourAgo()))
    .returning();
  // With `force`, a file that was never written does not stop the removal of the others.
  for (const { key } of old) await rm(join(folderOf(service), key), { force: true });
}
