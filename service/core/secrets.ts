import { createHash, createHmac, randomBytes, randomInt, timingSafeEqual } from "node:crypto";

export const randomSecret = () => randomBytes(32).toString("base64url");

/** What is stored of a secret, such as a session's cookie, so that the database gives none away. */
export const hashSecret = (secret: string) => createHash("sha256").update(secret).digest("hex");

export const signatureOf = (secret: string, text: string) =>
  createHmac("sha256", secret).update(text).digest("base64url");

/** Takes the same time wherever the two differ. */
export function isSameSecret(sent: string, right: string) {
  const [one, other] = [Buffer.from(sent), Buffer.from(right)];
  return one.length === other.length && timingSafeEqual(one, other);
}

/** Without the characters that people mix up when they type a code from paper. */
const alphabet = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";
export const randomCode = (length = 10) =>
  Array.from({ length }, () => alphabet[randomInt(alphabet.length)]).join("");
