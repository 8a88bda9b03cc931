import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { endpointPath, type ServiceRoot } from "../../contract/roots";
import { endpoints } from "../testing/endpoints";
import { formCases, otherSaves } from "../testing/forms";
import { startTestService, type TestService } from "../testing/service";

let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());

const nameOf = ({ url }: (typeof endpoints)[number]) => url.split("/").slice(-2).join("/");

test("every form is among the cases below, and every other save on the written list", () => {
  const forms = endpoints.filter(({ options }) => options.savesForm).map(({ url }) => url);
  const tried = formCases.map(({ root, name }) => endpointPath(root as ServiceRoot, name));
  expect(forms.sort()).toEqual(tried.sort());
  const others = endpoints
    .filter(({ name }) => /^(save|update|edit|set|assign|insert|change)/i.test(name))
    .filter(({ options }) => !options.savesForm);
  expect(others.map(nameOf).sort(), "Make it a `formEndpoint`, or name it in service/testing/forms.").toEqual(
    [...otherSaves].sort(),
  );
});

describe("a save changes what was changed, and nothing else", () => {
  test.each(formCases)("$name", async ({ root, name, loginName = "admin", load, theirs, own }) => {
    const [who, colleague] = [await service.as(loginName), await service.as(loginName)];
    const loaded = await load(who);
    const save = async (by: typeof who, change: typeof own) => {
      const body = { ...change(loaded), loaded } as never;
      expect(await by.call(root, name as never, body)).toMatchObject({ responseCode: 100 });
    };
    await save(who, (body) => body);
    expect(await load(who), "a save without a change").toEqual(loaded);
    await save(colleague, theirs);
    await save(who, own);
    expect(await load(who)).toEqual(own(theirs(loaded)));
  });
});
