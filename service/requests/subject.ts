import type { FastifyInstance } from "fastify";
import type { Config } from "../core/config";
import type { Db } from "../core/database";
import type { Templates } from "../files/templates";
import type { Handlers, Service } from "./endpoints";

/** What a subject adds to the service. */
export interface ServiceSubject<Contract> {
  handlers: Handlers<Contract>;
  /**
   * Routes that are not endpoints, such as downloads. Each must call `authorize` or `findCaller`, or
   * `limitSender` if it is public.
   */
  routes?(app: FastifyInstance, service: Service): void | Promise<void>;
  /** Runs at every start, before the first request: reference rows, and upgrades of stored ones. */
  onStart?(db: Db, config: Pick<Config, "publicUrl">): Promise<void>;
  /** Adds its invented rows at the first start, after the demo's organisations and people. */
  demo?(db: Db, demo: { passwordHash: string }): Promise<void>;
  /** The import templates that `downloadTemplate` hands out, by file name. */
  templates?: Templates;
  /** Runs every hour: deletes what has expired. */
  cleanUp?(service: Service): Promise<void>;
}
