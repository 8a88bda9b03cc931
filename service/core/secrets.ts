import { createHash, randomBytes, randomInt } from "node:crypto";

export const randomSecret = () => randomBytes(32).toString("base64url");

/** What is stored of a secret, such as a session's cookie, so that the database gives none away. */
export const hashSecret = (secret: string) => createHash("sha256").update(secret).digest("hex");

/** Without the characters that people mix up when they type a code from paper. */
const alphabet = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";
export const randomCode = (length = 10) =>
  Array.from({ length }, () => alphabet[randomInt(alphabet.length)]).join("");
