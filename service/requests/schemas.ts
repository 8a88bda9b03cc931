import AjvCompiler from "@fastify/ajv-compiler";
import SerializerSelector from "@fastify/fast-json-stringify-compiler";
import type { FastifyInstance } from "fastify";

/** Compiles each route's schemas at its first request. All of them at once would add a second to every start. */
export function compileSchemasOnDemand(app: FastifyInstance) {
  const customOptions = { coerceTypes: true, removeAdditional: false, allErrors: false };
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
