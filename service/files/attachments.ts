import { randomBytes, randomInt } from "node:crypto";
import { readdir, rm, stat } from "node:fs/promises";
import { join } from "node:path";
import { eq } from "drizzle-orm";
import type { FastifyReply } from "fastify";
import { picturesPath } from "../../contract/roots";
import type { Config } from "../core/config";
import { type Db, single } from "../core/database";
import { Refusal } from "../core/refusal";
import { baseName } from "../core/text";
import { attachment } from "../tables/files";
import { stripMetadata } from "./metadata";
import { readStored, storeFile } from "./storage";

/** The allowed file types, detected by content because names and declared types can be forged. */
const kinds = [
  {
    ending: "pdf",
    contentType: "application/pdf",
    test: (b: Buffer) => b.subarray(0, 1024).includes("%PDF-"),
  },
  { ending: "jpeg", contentType: "image/jpeg", test: (b: Buffer) => b.readUIntBE(0, 3) === 0xffd8ff },
  { ending: "png", contentType: "image/png", test: (b: Buffer) => b.readUInt32BE(0) === 0x89504e47 },
  { ending: "gif", contentType: "image/gif", test: (b: Buffer) => b.toString("latin1", 0, 4) === "GIF8" },
  {
    ending: "bmp",
    contentType: "image/bmp",
    test: (b: Buffer) => b.toString("latin1", 0, 2) === "BM" && b.readUInt32BE(6) === 0,
  },
];

interface NewAttachment {
  sender: { userId: number };
  /** The bytes, or base64 without a data-URL header. */
  data: Buffer | string;
  name: string;
  /** Also removes the file's name and a document's author. */
  anonymous?: boolean;
  picturesOnly?: boolean;
}

type Written = typeof attachment.$inferInsert;
/** Inserts the file's row and returns its id; undefined where there is no file. */
export type Attach = (tx: Db) => Promise<number | undefined>;

async function insert(tx: Db, file: Written): Promise<number> {
  return single(await tx.insert(attachment).values(file).returning({ id: attachment.id })).id;
}

/** Pages refuse a document when its megabytes, rounded, are more than ten. */
const isTooLarge = (bytes: number) => Math.round(bytes / 1024 / 1024) > 10;

/** Pages show the second "_"-separated piece of the stored name as the name of the file. */
function readableName(name: string): string {
  const bare = baseName(name).replace(/\.[^.]*$/, "");
  // Many scripts write vowels as marks and joiners behind a letter. Elsewhere these are invisible.
  const plain = bare.normalize("NFC").match(/(?:\p{L}[\p{M}\p{Join_C}]*|[\p{N}.()-])+/gu) ?? [];
  // 50 code points fit the file system's name limit in any script.
  return [...plain.join(" ")].slice(0, 50).join("").trim() || "attachment";
}

/** Checks a file, strips its metadata and names it. */
async function readAttachment({ data, name: ownName, anonymous, picturesOnly, sender }: NewAttachment) {
  const sent = typeof data === "string" ? Buffer.from(data, "base64") : data;
  const kind = sent.length > 12 ? kinds.find((k) => k.test(sent)) : undefined;
  if (picturesOnly && !kind?.contentType.startsWith("image/"))
    throw new Refusal(415, "Please choose a picture: JPEG, PNG, GIF or BMP.", {
      messageKey: "credentials_pictureOnly",
    });
  if (!kind)
    throw new Refusal(415, "Only pictures and PDF files can be attached.", {
      messageKey: "refusal_fileType",
    });
  if (kind.ending === "pdf" && isTooLarge(sent.length))
    throw new Refusal(413, "Can not upload PDF, size should be less than 10MB", {
      messageKey: "pdf_size_error",
    });
  const bytes = await stripMetadata(sender, sent, kind.ending, anonymous);
  if (!bytes)
    throw new Refusal(
      422,
      "This PDF may hold your name, and it cannot be taken out. Please send it as a picture, or print it into a new PDF first.",
      { messageKey: "refusal_namedPdf" },
    );
  const name = anonymous ? "attachment" : ownName;
  const unique = randomBytes(9).toString("hex");
  // No time in it: that could be compared with who was online.
  const storedName = `${randomInt(1e12, 1e13)}_${readableName(name)}_${unique}.${kind.ending}`;
  return { bytes, storedName, contentType: kind.contentType, size: bytes.length };
}

const store = (path: string, content: Uint8Array | string) =>
  storeFile(path, content, "Please send this without it, or try again later.", "refusal_attachmentNotStored");

/** Where pages find an attachment. Only those who may see its concern are answered there. */
export const attachmentAddress = ({ publicUrl }: Config, storedName: string) =>
  `${publicUrl}${picturesPath}poi/${encodeURIComponent(storedName)}`;

/** The attachment store. Its folder is never served directly. */
export class Files {
  private readonly folder: string;
  /** Holds an empty marker for each file whose change is under way. Only marked files are ever taken for orphans. */
  private readonly pending: string;

  constructor(dataDir: string) {
    this.folder = join(dataDir, "files");
    this.pending = join(dataDir, "pending-files");
  }

  /**
   * Stores a file for a change, which records it by calling `attach` in its transaction. The file is written first,
   * so that the transaction stays short, and deleted again unless the change commits it.
   */
  async during<T>(
    db: Db,
    file: NewAttachment | undefined,
    change: (attach: Attach) => Promise<T>,
  ): Promise<T> {
    if (!file) return change(async () => undefined);
    const { bytes, ...written } = await readAttachment(file);
    try {
      await store(join(this.pending, written.storedName), "");
      await store(join(this.folder, written.storedName), bytes);
      return await change((tx) => insert(tx, written));
    } finally {
      // If the database cannot be asked now, the marker stays for `deleteOrphans`.
      await this.settle(db, written.storedName).catch(() => {});
    }
  }

  private async settle(db: Db, storedName: string) {
    const rows = await db
      .select({ id: attachment.id })
      .from(attachment)
      .where(eq(attachment.storedName, storedName));
    if (rows.length === 0) await rm(join(this.folder, storedName), { force: true });
    await rm(join(this.pending, storedName), { force: true });
  }

  /** Deletes the files that a killed process wrote but never committed. */
  async deleteOrphans(db: Db, olderThanMs: number) {
    for (const storedName of await readdir(this.pending).catch(() => [])) {
      const marker = await stat(join(this.pending, storedName)).catch(() => undefined);
      if (marker && Date.now() - Math.floor(marker.mtimeMs) >= olderThanMs) await this.settle(db, storedName);
    }
  }

  /** Call it only for somebody who may see the file. */
  async send(db: Db, reply: FastifyReply, storedName: string) {
    const [row] = await db.select().from(attachment).where(eq(attachment.storedName, storedName));
    if (!row) return reply.code(404).send();
    const content = await readStored(join(this.folder, row.storedName));
    if (!content) {
      reply.log.error({ attachment: row.id }, "The file of an attachment is missing");
      return reply.code(404).send("This file is missing.");
    }
    return (
      reply
        .type(row.contentType)
        .header("Content-Length", row.size)
        // Not in the cache of a shared device.
        .header("Cache-Control", "no-store")
        .header("X-Content-Type-Options", "nosniff")
        // PDFs are downloaded, and anything shown inline is sandboxed.
        .header("Content-Disposition", row.contentType === "application/pdf" ? "attachment" : "inline")
        .header(
          "Content-Security-Policy",
          "default-src 'none'; img-src 'self'; style-src 'unsafe-inline'; sandbox",
        )
        .send(content)
    );
  }

  async remove(db: Db, id: number) {
    const [row] = await db
      .delete(attachment)
      .where(eq(attachment.id, id))
      .returning({ storedName: attachment.storedName });
    if (row) await rm(join(this.folder, row.storedName), { force: true });
  }
}
