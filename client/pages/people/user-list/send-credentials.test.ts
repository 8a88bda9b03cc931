import { expect, test, vi } from "vitest";
import type { ListedPerson } from "../../../../contract/people";
import { confirm } from "../../../common/screen/dialogs";
import { sendCredentialsToUser } from "./send-credentials";

vi.mock("../../../common/screen/dialogs", async (original) => ({
  ...(await original<object>()),
  confirm: vi.fn(async () => false),
}));

test("the count before a send leaves out who is inactive or has no address", async () => {
  const person = (email: string, active: "Y" | "N") => ({ email, active }) as ListedPerson;
  await sendCredentialsToUser([
    person("ann@mail.example", "Y"),
    person("bob@mail.example", "N"),
    person("", "Y"),
  ]);
  expect(JSON.stringify(vi.mocked(confirm).mock.calls)).toContain("Total email count: 1");
});
