/*
 * Tries each form endpoint as two people would who have the same record open: both start from one
 * loaded state, save one after the other, and the record must end up with the changes of both. The
 * cases come from `formCases`, each with its own way to load and its two changes, `theirs` and
 * `own`. The first test keeps that list complete.
 */
import { isDeepStrictEqual } from "node:util";
import type { TSchema } from "@sinclair/typebox";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { endpointPath, type ServiceRoot } from "../../contract/roots";
import { endpoints } from "../testing/endpoints";
import { formCases, otherSaves } from "../testing/forms";
import { changedIn, fieldsOf, valueAt } from "../testing/forms/fields";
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
  // Found by the start of the name, so a new endpoint called `saveSomething` fails here until it
  // is a form or on the list.
  const others = endpoints
    .filter(({ name }) => /^(save|update|edit|set|assign|insert|change)/i.test(name))
    .filter(({ options }) => !options.savesForm);
  expect(others.map(nameOf).sort(), "Make it a `formEndpoint`, or name it in service/testing/forms.").toEqual(
    [...otherSaves].sort(),
  );
});

describe("a save changes what was changed, and nothing else", () => {
  test.each(formCases)("$name", async ({ root, name, loginName = "admin", load, theirs, ...form }) => {
    const [who, colleague] = [await service.as(loginName), await service.as(loginName)];
    const loaded = await load(who);
    const both = form.own(theirs(loaded));
    const url = endpointPath(root as ServiceRoot, name);
    const fields = fieldsOf(endpoints.find((one) => one.url === url)?.request as TSchema);
    // Fields that neither change touches. They go to `changedIn` with the person's own change, so
    // that the test is not limited to the few fields a case names.
    const others = fields.filter((field) => isDeepStrictEqual(valueAt(both, field), valueAt(loaded, field)));
    const own: typeof theirs = (body) => changedIn(form.own(body), others);
    const save = async (by: typeof who, change: typeof own, before: object = loaded) => {
      const body = { ...change(loaded), loaded: before } as never;
      const { responseCode, responseMessage } = await by.call(root, name as never, body);
      expect(responseCode, responseMessage).toBe(100);
    };
    await save(who, (body) => body);
    expect(await load(who), "a save without a change").toEqual(loaded);
    await save(colleague, theirs);
    // This body still has the old values of the colleague's fields. If a field went from 1 to 2,
    // it sends 1 and also 1 as loaded, which is no change, so the 2 must stay.
    await save(who, own);
    expect(await load(who)).toEqual(own(theirs(loaded)));
    // An emptied field of a person leaves what is stored.
    if (name === "savePoi") return;
    // None of the form's fields is in this `loaded`, so there is nothing to compare with and the
    // whole body counts. That brings back the first state, over both changes.
    await save(who, (body) => body, { ofAnEarlierVersion: loaded });
    expect(await load(who), "from a page that was opened before an upgrade").toEqual(loaded);
  });
});
