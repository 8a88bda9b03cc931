import { createHash } from "node:crypto";

/** What is stored of a secret, such as a session's cookie, so that the database gives none away. */
export const hashSecret = (secret: string) => createHash("sha256").update(secret).digest("hex");
