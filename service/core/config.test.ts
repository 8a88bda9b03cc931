import { expect, test } from "vitest";
import { readConfig } from "./config";

test.each([
  ["SMTP_URL", "ida:secret@mail.example.org"],
  ["SMTP_URL", "smtp://ida:secret#1@mail.example.org"],
  ["DATABASE_URL", "quorvane:secret@localhost/quorvane"],
  ["SMS_URL", "gateway.example.org/send?key=secret"],
  ["PUBLIC_URL", "https://example.org/concerns/"],
  ["MAIL_FROM", "Concerns"],
  ["KEEP_MAILS_DAYS", "a week"],
  ["PORT", "80800"],
  ["HOST", "127.0.0.1:8080"],
])("a wrong %s is refused by its name, without printing %s", (name, value) => {
  const refusal = expect.objectContaining({
    message: expect.stringMatching(new RegExp(`^${name}((?!secret).)*$`)),
  });
  expect(() => readConfig({ [name]: value })).toThrow(refusal);
});
