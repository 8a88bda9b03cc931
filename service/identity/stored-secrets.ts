/*
 * Keeps generated secrets in a table and encrypts texts with one of them. Sealing and opening
 * fetch their key under the same name, so what one process sealed another one on the same database
 * can open, also after a restart.
 */
import { eq } from "drizzle-orm";
import { CompactEncrypt, compactDecrypt } from "jose";
import type { Db } from "../core/database";
import { randomSecret } from "../core/secrets";
import { ownSecret } from "../tables/identity";

/** Generates a secret once and stores it. Processes that start together get the same one. */
export async function storedSecret<T>(db: Db, name: string, make: () => Promise<T> | T): Promise<T> {
  const read = async () =>
    (await db.select().from(ownSecret).where(eq(ownSecret.name, name)))[0]?.value as T | undefined;
  const known = await read();
  if (known !== undefined) return known;
  await db
    .insert(ownSecret)
    .values({ name, value: await make() })
    .onConflictDoNothing();
  // Reads again instead of returning its own value: if another process inserted first, the
  // conflict left that row in place and the value made here is dropped.
  return (await read()) as T;
}

const sealingKey = (db: Db) => storedSecret(db, "refresh-token-key", randomSecret);

/** Encrypts a text that is to be stored. */
export async function seal(db: Db, text: string): Promise<string> {
  const key = Buffer.from(await sealingKey(db), "base64url");
  // With "dir" the stored key encrypts the text itself, so A256GCM needs it to be exactly 32
  // bytes.
  return new CompactEncrypt(Buffer.from(text))
    .setProtectedHeader({ alg: "dir", enc: "A256GCM" })
    .encrypt(key);
}

/**
 * Throws if the text was altered or sealed with another key.
 */
export async function openSealed(db: Db, sealed: string): Promise<string> {
  const key = Buffer.from(await sealingKey(db), "base64url");
  return Buffer.from((await compactDecrypt(sealed, key)).plaintext).toString();
}
