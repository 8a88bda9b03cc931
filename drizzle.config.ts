/*
 * Points drizzle-kit at the PostgreSQL table files, the migrations folder and snake_case column
 * names.
 */
import { defineConfig } from "drizzle-kit";

export default defineConfig({
  dialect: "postgresql",
  schema: "./service/tables/*.ts",
  out: "./service/migrations",
  casing: "snake_case",
  migrations: { prefix: "index" },
});
