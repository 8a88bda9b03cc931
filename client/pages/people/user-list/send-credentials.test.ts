import { expect, test, vi } from "vitest";
import type { ListedPerson } from "../../../../contract/people";
import { confirm } from "../../../common/screen/dialogs";
import { sendCredentialsToUser } from "./send-credentials";

vi.mock("../../../common/screen/dialogs", async (original) => ({
  ...(await original<object>()),
  confirm: vi.fn(async () => false),
}));

test("the question before a send tells people of one name apart, and counts only who gets a mail", async () => {
  const named = { firstName: "Sam", lastName: "Taylor" };
  const person = (email: string, active: "Y" | "N", mark = "") =>
    ({ ...named, mark, email, active }) as ListedPerson;
  await sendCredentialsToUser([
    person("ann@mail.example", "Y", "(ann)"),
    person("bob@mail.example", "N", "(bob)"),
    person("", "Y"),
  ]);
  const question = JSON.stringify(vi.mocked(confirm).mock.calls);
  expect(question).toContain("Sam Taylor (ann), Sam Taylor (bob)");
  expect(question).toContain("Total email count: 1");
});
