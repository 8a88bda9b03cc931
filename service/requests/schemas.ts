import AjvCompiler from "@fastify/ajv-compiler";
import SerializerSelector from "@fastify/fast-json-stringify-compiler";
import type { TSchema } from "@sinclair/typebox";
import type { FastifyInstance } from "fastify";
import { maxLength, maxSent } from "../../contract/limits";
import { decodedText } from "../core/text";

/** A request's schema, with the usual limit for each text and list that has none in the contract. */
export function withLimits(schema: TSchema): TSchema {
  if ("const" in schema) return schema;
  if (schema.anyOf) return { ...schema, anyOf: schema.anyOf.map(withLimits) };
  if (schema.type === "array") return { maxItems: maxSent, ...schema, items: withLimits(schema.items) };
  if (schema.type === "string" && !("contentEncoding" in schema || "maxDecodedLength" in schema))
    return { maxLength: maxLength.line, ...schema };
  if (!schema.properties) return schema;
  const properties = Object.entries<TSchema>(schema.properties);
  return {
    ...schema,
    properties: Object.fromEntries(properties.map(([name, one]) => [name, withLimits(one)])),
  };
}

/** As `maxLength`, for a text that pages send encoded. */
const maxDecodedLength = {
  keyword: "maxDecodedLength",
  type: "string" as const,
  validate: function check(limit: number, sent: string) {
    const fits = sent.length <= limit || decodedText(sent).length <= limit;
    Object.assign(check, { errors: [{ keyword: "maxDecodedLength", params: { limit } }] });
    return fits;
  },
};

/** Compiles each route's schemas at its first request. All of them at once would add a second to every start. */
export function compileSchemasOnDemand(app: FastifyInstance) {
  const customOptions = {
    coerceTypes: true,
    removeAdditional: false,
    allErrors: false,
    keywords: [maxDecodedLength],
  };
  const compileValidator = AjvCompiler()({}, { customOptions });
  const compileSerializer = SerializerSelector()();
  app.setValidatorCompiler<object>((route) => {
    let validate: ReturnType<typeof compileValidator> | undefined;
    return (data) => {
      validate ??= compileValidator(route);
      return validate(data) ? true : { error: validate.errors ?? [] };
    };
  });
  app.setSerializerCompiler(({ httpStatus = "", ...route }) => {
    let serialize: ReturnType<typeof compileSerializer> | undefined;
    return (data) => {
      serialize ??= compileSerializer({ ...route, httpStatus });
      return serialize(data);
    };
  });
}
