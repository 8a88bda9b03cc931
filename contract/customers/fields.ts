import { type TString, Type } from "@sinclair/typebox";
import { Id } from "../endpoint";

export const texts = <const Name extends string>(...names: Name[]) =>
  Type.Object(Object.fromEntries(names.map((name) => [name, Type.String()])) as Record<Name, TString>);
export const someTexts = <const Name extends string>(...names: Name[]) => Type.Partial(texts(...names));

export const context = { clientId: Id, userId: Id, projectId: Id };
