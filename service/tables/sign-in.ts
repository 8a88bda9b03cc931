import { boolean, date, index, integer, pgTable, primaryKey, text } from "drizzle-orm/pg-core";
import { createdAt, id, moment, owned } from "./columns";
import { account } from "./people";

/** One sign-in, from the login answer to the sign-out. */
export const loginSession = pgTable(
  "login_session",
  {
    id: id(),
    accountId: owned(() => account.id),
    /** The identity server's token that opened it. */
    tokenId: text().unique(),
    /** SHA-256 of that token, which pages send with each request. */
    tokenHash: text(),
    /** From then on the token opens the session only together with the cookie. */
    tokenEndsAt: moment(),
    /** SHA-256 of the secret in the session cookie. */
    cookieHash: text().notNull().unique(),
    owesCode: boolean().notNull().default(false),
    owesPassword: boolean().notNull().default(false),
    owesQuestions: boolean().notNull().default(false),
    openedAt: createdAt(),
    expiresAt: moment().notNull(),
    /** A browser's session ends here, unless a request comes before. Null for the phone application. */
    idleUntil: moment(),
    closedAt: moment(),
  },
  (t) => [index().on(t.accountId, t.openedAt), index().on(t.tokenHash)],
);

export const menuVisit = pgTable(
  "menu_visit",
  {
    id: id(),
    sessionId: owned(() => loginSession.id),
    /** A menu entry's id, or the name under which a page without one logs itself. */
    menuId: text().notNull(),
    at: createdAt(),
  },
  (t) => [index().on(t.sessionId)],
);

/** Saves that must not be done twice, by the idempotency keys that pages give them. */
export const doneRequest = pgTable(
  "done_request",
  {
    /** 0 for a stranger. */
    accountId: integer().notNull(),
    idempotencyKey: text("mark").notNull(),
    at: createdAt(),
    /** JSON, for a retry. Null while the first try is under way. */
    answer: text(),
  },
  (t) => [primaryKey({ columns: [t.accountId, t.idempotencyKey] }), index().on(t.at)],
);

/** A code sent to somebody's address or number, to be typed in. */
export const oneTimeCode = pgTable(
  "one_time_code",
  {
    id: id(),
    /** Who requested it; the number of codes is limited per owner. */
    owner: text().notNull(),
    /** What the code is for. Only the newest code of a purpose is valid. */
    purpose: text().notNull(),
    /** Argon2, because six digits under a fast hash are easily brute-forced. */
    codeHash: text().notNull(),
    attemptsLeft: integer().notNull(),
    expiresAt: moment().notNull(),
    createdAt: createdAt(),
  },
  (t) => [index().on(t.owner, t.createdAt), index().on(t.purpose)],
);

export const pushDevice = pgTable(
  "push_device",
  {
    token: text().primaryKey(),
    platform: text().notNull(),
    accountId: owned(() => account.id),
    /** When this account first registered it. Null for phones from before the day was stored. */
    firstSeenOn: date(),
  },
  (t) => [index().on(t.accountId)],
);
