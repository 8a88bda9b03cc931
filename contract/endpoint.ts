import {
  type Static,
  type TObject,
  type TProperties,
  type TSchema,
  type TUnsafe,
  Type,
} from "@sinclair/typebox";
import { maxLength } from "./limits";
import type { MenuPage } from "./pages";

/** An id or count. Pages send it as number or text; the service reads a number. */
export const Id = Type.Integer({ minimum: -2147483648, maximum: 2147483647 });
export const Text = (max = maxLength.line) => Type.String({ maxLength: max });
/** A file in base64. The endpoint's `bodyLimit` is its limit. */
export const FileContent = Type.String({ contentEncoding: "base64" });
export const Flag = Type.Union([Type.Literal("Y"), Type.Literal("N")]);
export const list = <T extends TSchema>(entry: T) => Type.Array(entry);
export const maybe = <T extends TSchema>(entry: T) => Type.Optional(entry);
/** A value that may be absent in an answer. */
export const nullable = <T extends TSchema>(entry: T) => Type.Union([entry, Type.Null()]);

/** "employee" is everybody but stakeholders, "responder" a team lead or manager, "manager" includes administrators, and the operator runs the whole service. */
export type Role = "signedIn" | "employee" | "responder" | "manager" | "admin" | "operator";

/**
 * Whoever holds the menu entry of one of these pages now and has the page's least user type. A role is named only
 * for a part of a page that needs more.
 */
export interface PageAccess {
  pages: readonly MenuPage[];
  role?: Role;
}

/** What a session needs. Of a list, one entry is enough. */
export type Rights = Role | PageAccess | readonly (Role | PageAccess)[];

/**
 * Who may call. "signedInOrStranger" is "signedIn" for a request with a token header, as inner pages send it, and
 * "public" for one without: a session cookie that is left over changes nothing for a form before sign-in.
 */
export type Access = "public" | "signedInOrStranger" | Rights;

/** What a session must settle before it reaches anything else. */
export type Debt = "code" | "password" | "questions";

export interface Endpoint<
  Request extends TSchema = TSchema,
  Answer extends TSchema = TSchema,
  Who extends Access = Access,
> {
  access: Who;
  request: Request;
  answer: Answer;
  options: EndpointOptions;
}

/**
 * What is counted for a stranger's address: see core/sender.ts. "calls" are those of this endpoint, "codes" and "signUps"
 * those of all their endpoints, "failures" the refusals of all endpoints that check a secret, "wrongCodes" the mailed codes that
 * were guessed.
 */
export type PublicLimit = "calls" | "codes" | "signUps" | "failures" | "wrongCodes" | "reads";

/** The options that name one of these limits. */
export const limitedAs = {
  signUps: { rateLimit: "signUps", once: true },
  failures: { rateLimit: "failures" },
  reads: { rateLimit: "reads" },
  codes: { rateLimit: "codes" },
} as const;

export interface EndpointOptions {
  /** Of a public endpoint; "calls" where none is named. */
  rateLimit?: PublicLimit;
  /**
   * Of a public endpoint: a retry after a lost answer gets that answer again, as any save of somebody signed in does. Not
   * for an answer with a secret or a cookie.
   */
  once?: boolean;
  /** Also answers a session that owes one of these. */
  whileOwing?: readonly Debt[];
  /** Also answers a person who has no role and no menu, as endpoints with `whileOwing` do. */
  withoutRole?: boolean;
  /** Saves what people edit in a form: see `formEndpoint`. */
  savesForm?: boolean;
  /** The body is a bare text, not JSON. */
  bareText?: boolean;
  /** The answer is a bare value or somebody else's record, without responseCode. */
  bareAnswer?: boolean;
  /** Largest body in bytes, where attachments travel in it. */
  bodyLimit?: number;
  /** A base64 field that is decoded while it arrives: the handler finds it in `request.attachment`. */
  attachmentField?: string;
}

export function endpoint<const Who extends Access, Request extends TProperties, Answer extends TProperties>(
  access: Who,
  request: Request,
  answer: Answer,
  options: EndpointOptions = {},
): Endpoint<TObject<Request>, TObject<Answer>, Who> {
  return { access, request: Type.Object(request), answer: Type.Object(answer), options };
}

/** The number of a save among those with its idempotency key. A kept answer has that of the save which was done. */
const attempt = maybe(Type.Integer({ minimum: 0 }));

/** What a save of a form sends besides the record. */
const beside = <Request extends TProperties>(request: Request) => {
  type Record = Static<TObject<Request>>;
  return {
    /** The same record as the form got it, and undefined for a new one. What equals it stays as it is stored. */
    loaded: maybe(Type.Partial(Type.Object(request))) as unknown as TUnsafe<Partial<Record> | undefined>,
    /** The person has been told that a colleague has changed the same, and wants the own change. */
    overwrites: maybe(Type.Boolean()),
    attempt,
  };
};

/** A save of what people edit in a form: the service applies the difference, see `saveForm`. */
export function formEndpoint<
  const Who extends Access,
  Request extends TProperties,
  Answer extends TProperties,
>(access: Who, request: Request, answer: Answer, options: EndpointOptions = {}) {
  const [sent, answered] = [
    { ...request, ...beside(request) },
    { ...answer, attempt },
  ];
  return endpoint(access, sent, answered, { ...options, savesForm: true });
}

/** For an endpoint whose body or answer is not the usual object. */
export function bareEndpoint<const Who extends Access, Request extends TSchema, Answer extends TSchema>(
  access: Who,
  request: Request,
  answer: Answer,
  options: EndpointOptions,
): Endpoint<Request, Answer, Who> {
  return { access, request, answer, options };
}

export type Subject = { [root: string]: { [name: string]: Endpoint } };

/** What a page may send: ids as number or text. */
export type Loose<T> = T extends number
  ? number | string
  : T extends (infer Entry)[]
    ? Loose<Entry>[]
    : T extends object
      ? { [Key in keyof T]: Loose<T[Key]> }
      : T;

export type RequestOf<E> = E extends Endpoint<infer Request, TSchema> ? Static<Request> : never;
export type AnswerOf<E> = E extends Endpoint<TSchema, infer Answer> ? Static<Answer> : never;

/** Every answer of the service carries these two; 100 is success, any other code a refusal or a remark. */
export interface Envelope {
  responseCode: number;
  responseMessage: string;
  /** The label key of a refusal's translated message. */
  messageKey?: string;
  /** For the "{name}"s in it. */
  messageValues?: Record<string, string | number>;
}
