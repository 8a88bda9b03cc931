import { beforeEach, describe, expect, test } from "vitest";
import { session } from "../common/stores";
import { chooseTour, tourFor } from "./tour";
import { getSteps } from "./tour-steps";

beforeEach(() => session.clear());

test.each([
  ["ST", "N", "Other", undefined, "employee"],
  ["ST", "N", "Other", "true", "stakeHolderemployee"],
  ["ST", "Y", "Norvale Stakeholder", "true", "stakeHolder"],
  ["ST", "Y", "Tamsford", undefined, "employee"],
  ["ST", "Y", "Other", undefined, undefined],
  ["TH", "Y", "Other", undefined, "teamLead"],
  ["HM", "Y", "Norvale Stakeholder", undefined, "stakeholderManager"],
  ["HM", "N", "Other", undefined, "manager"],
  ["HM", "Y", "Other", undefined, "managerAndAdmin"],
  ["XX", "N", "Other", undefined, undefined],
])("%s with admin flag %s of %s, stakeholder %s: %s", (userTypeCode, adminFlag, clientName, flag, list) => {
  if (flag) session.set("STACKHOLDERFLAG", flag);
  expect(tourFor({ userTypeCode, adminFlag, clientName })).toBe(list);
});

describe("which tour runs", () => {
  const inPages = (page: string) => `/CVoxtrelApp/pages/${page}`;
  test.each([
    // The administrator view was never on: absent is not the same as "false" here.
    [null, inPages("reports"), 1024, "teamLead"],
    ["true", inPages("administration"), 1024, "adminView"],
    ["true", inPages("inbox"), 1024, "teamLead"],
    ["true", "/elsewhere/inbox", 1024, "adminView"],
    ["false", inPages("account-page"), 1024, "teamLead"],
    ["true", inPages("account-page"), 1024, "adminView"],
    ["false", inPages("reports"), 1024, "adminView"],
    [null, inPages("thrumwell"), 767, undefined],
    ["true", inPages("thrumwell"), 767, "adminView"],
  ])("administrator view %s on %s, %d pixels wide: %s", (view, path, width, list) => {
    session.write("USERINFO", { userTypeCode: "TH", adminFlag: "N" });
    session.set("toolTipShowFlagOnAdminView", "true");
    if (view) session.set("isManagerViewEnabled", view);
    expect(chooseTour(path, width)).toBe(list);
  });

  test("on a phone the administrator's runs once a session", () => {
    session.set("isManagerViewEnabled", "true");
    session.set("toolTipShowFlagOnAdminView", "true");
    expect([chooseTour("/", 360), chooseTour("/", 360)]).toEqual(["adminView", undefined]);
  });
});

test("a step whose entry is not in the menu stands without an anchor", () => {
  document.body.innerHTML = '<li id="menuHolder65"></li>';
  expect(getSteps("employee").map(({ element }) => element?.id)).toEqual(["menuHolder65", undefined]);
});
