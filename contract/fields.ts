import { type TString, Type } from "@sinclair/typebox";
import { Id, Text } from "./endpoint";
import { maxLength } from "./limits";

/** What a page says of its session. These are claims: the service knows who is calling. */
export const context = { userId: Id, clientId: Id, projectId: Id };
export const contextWithLanguage = { ...context, languageId: Id };

/** Row numbers, whatever the names say: counted from 1, both included. The last may lie beyond the end. */
export const rowRange = { fromPageNumber: Id, toPageNumber: Id };

/** Text that pages send encoded as a URI component. The service decodes it, once; `max` counts what was typed. */
export const EncodedText = (max = maxLength.line) => Type.String({ maxDecodedLength: max });
export const EncodedWriting = EncodedText(maxLength.writing);
export const SearchText = Text(maxLength.search);

/** "Y" asks for the active entries, "-1" for all. */
export const ActiveFilter = Text(2);

export const CategoryType = Type.Union([Type.Literal("Positive"), Type.Literal("Negative")]);
/** "-1" asks for both. */
export const CategoryTypeFilter = Type.Union([Type.Literal("-1"), ...CategoryType.anyOf]);

/** Fields of one type. */
export const each = <const Key extends string, T>(keys: readonly Key[], type: T) =>
  Object.fromEntries(keys.map((key) => [key, type])) as Record<Key, T>;

export const texts = <const Name extends string>(...names: Name[]) =>
  Type.Object(each<Name, TString>(names, Type.String()));
export const someTexts = <const Name extends string>(...names: Name[]) => Type.Partial(texts(...names));
