import { randomBytes } from "node:crypto";
import { createReadStream } from "node:fs";
import { mkdir, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { eq } from "drizzle-orm";
import type { FastifyReply } from "fastify";
import { picturesPath } from "../../contract/roots";
import type { Config } from "../core/config";
import type { Db } from "../core/database";
import { Refusal } from "../core/refusal";
import { attachment } from "../tables/files";
import { stripMetadata } from "./metadata";

/** The kinds that people may attach, told by their first bytes: names and wire types lie. */
const kinds = [
  {
    ending: "pdf",
    contentType: "application/pdf",
    test: (b: Buffer) => b.subarray(0, 1024).includes("%PDF-"),
  },
  { ending: "jpeg", contentType: "image/jpeg", test: (b: Buffer) => b.readUIntBE(0, 3) === 0xffd8ff },
  { ending: "png", contentType: "image/png", test: (b: Buffer) => b.readUInt32BE(0) === 0x89504e47 },
  { ending: "gif", contentType: "image/gif", test: (b: Buffer) => b.toString("latin1", 0, 4) === "GIF8" },
];

interface NewAttachment {
  /** Base64 without a data-URL header. */
  data: string;
  name: string;
  /** Neither the file's name nor what it says about its maker may tell who sent it. */
  anonymous?: boolean;
  picturesOnly?: boolean;
}

type Written = typeof attachment.$inferInsert;
/** Names the file in the database and gives its id, if there is a file. */
export type Attach = (tx: Db) => Promise<number | undefined>;

async function insert(tx: Db, file: Written): Promise<number> {
  const [row] = await tx.insert(attachment).values(file).returning({ id: attachment.id });
  if (!row) throw new Error("The attachment got no id.");
  return row.id;
}

/** Pages refuse a document when its megabytes, rounded, are more than ten. */
const isTooLarge = (bytes: number) => Math.round(bytes / 1024 / 1024) > 10;

/** Pages show the second "_"-separated piece of the stored name as the name of the file. */
function readableName(name: string): string {
  const bare = name.replace(/^.*[\\/]/, "").replace(/\.[^.]*$/, "");
  const plain = bare.normalize("NFC").replace(/[^\p{L}\p{N}.()-]+/gu, " ");
  // Whole characters, and few enough that the name fits into a folder in any script.
  return [...plain.trim()].slice(0, 50).join("").trim() || "attachment";
}

/** Where pages find an attachment. Only those who may see its concern are answered there. */
export const attachmentAddress = ({ publicUrl }: Config, storedName: string) =>
  `${publicUrl}${picturesPath}poi/${encodeURIComponent(storedName)}`;

/** The stored pictures and documents. They lie beside the database, in a folder that nothing serves as it is. */
export class Files {
  constructor(private readonly folder: string) {}

  /**
   * Writes a file for a change, which names it by `attach` in its transaction. It is written before that begins:
   * reading a document takes a while, and others would wait. What the change does not name in the end goes again.
   */
  async during<T>(
    db: Db,
    file: NewAttachment | undefined,
    change: (attach: Attach) => Promise<T>,
  ): Promise<T> {
    if (!file) return change(async () => undefined);
    const written = await this.write(file);
    try {
      return await change((tx) => insert(tx, written));
    } finally {
      const named = db.select().from(attachment).where(eq(attachment.storedName, written.storedName));
      // In doubt it stays.
      const isNamed = await named.then((rows) => rows.length > 0).catch(() => true);
      if (!isNamed) await rm(join(this.folder, written.storedName), { force: true });
    }
  }

  private async write({ data, name: ownName, anonymous, picturesOnly }: NewAttachment): Promise<Written> {
    const sent = Buffer.from(data, "base64");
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
    const bytes = await stripMetadata(sent, kind.ending, anonymous);
    if (!bytes)
      throw new Refusal(
        422,
        "This PDF may hold your name, and it cannot be taken out. Please send it as a picture, or print it into a new PDF first.",
        { messageKey: "refusal_namedPdf" },
      );
    const name = anonymous ? "attachment" : ownName;
    const unique = randomBytes(9).toString("hex");
    const storedName = `${Date.now()}_${readableName(name)}_${unique}.${kind.ending}`;
    await mkdir(this.folder, { recursive: true });
    await writeFile(join(this.folder, storedName), bytes, { flag: "wx" });
    return {
      storedName,
      originalName: name.slice(0, 255),
      contentType: kind.contentType,
      size: bytes.length,
    };
  }

  /** Call it only for somebody who may see the file. */
  async send(db: Db, reply: FastifyReply, storedName: string) {
    const [row] = await db.select().from(attachment).where(eq(attachment.storedName, storedName));
    if (!row) return reply.code(404).send();
    return (
      reply
        .type(row.contentType)
        .header("Content-Length", row.size)
        // On a shared device nothing of it stays behind.
        .header("Cache-Control", "no-store")
        .header("X-Content-Type-Options", "nosniff")
        // Documents are saved, not opened on this site; whatever else is in a file runs without rights.
        .header("Content-Disposition", row.contentType === "application/pdf" ? "attachment" : "inline")
        .header(
          "Content-Security-Policy",
          "default-src 'none'; img-src 'self'; style-src 'unsafe-inline'; sandbox",
        )
        .send(createReadStream(join(this.folder, row.storedName)))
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
