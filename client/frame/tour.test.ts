/*
 * Checks the choice of a tour and the anchors of its steps. The first table runs the role rules
 * alone through tourFor, the second adds view and screen width through chooseTour, and the last
 * test builds a small menu and looks up steps in it. Everything but the menu is set up through the
 * session store.
 */
import { beforeEach, describe, expect, test } from "vitest";
import { session } from "../common/stores";
import { chooseTour, tourFor } from "./tour";
import { getSteps } from "./tour-steps";

// chooseTour writes its mark into the session and the cases set flags there, so without this a
// case would depend on the ones before it.
beforeEach(() => session.clear());

// The first two rows differ only in the stakeholder flag, which decides for a non-administrator.
// In the third the flag is set too, but admin flag "Y" rules out the first two rules and the
// client's name decides.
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
  // The width 767 is the last one that counts as narrow, so it tests the limit itself.
  test.each([
    [null, 1024, "teamLead"],
    ["true", 1024, "adminView"],
    // After "Manager View" the role's menu is back.
    ["false", 1024, "teamLead"],
    [null, 767, undefined],
    ["true", 767, "adminView"],
  ])("administrator view %s, %d pixels wide: %s", (view, width, list) => {
    session.write("USERINFO", { userTypeCode: "TH", adminFlag: "N" });
    session.set("toolTipShowFlagOnAdminView", "true");
    // With null the key stays absent, which is a different case from a stored "false".
    if (view) session.set("isManagerViewEnabled", view);
    expect(chooseTour(width)).toBe(list);
  });

  test("on a phone the administrator's runs once a session", () => {
    session.set("isManagerViewEnabled", "true");
    session.set("toolTipShowFlagOnAdminView", "true");
    // The array is evaluated from left to right: the first call finds "true" and stores "false",
    // which the second call then meets.
    expect([chooseTour(360), chooseTour(360)]).toEqual(["adminView", undefined]);
  });
});

// The menu lacks 384 and 386, so the manager's second and fifth steps have no element. The order
// of the entries in the document plays no part; the list sets it.
test("each list has its own steps, and one whose entry is not in the menu stands without an anchor", () => {
  document.body.innerHTML = [65, 40, 256].map((id) => `<li id="menuHolder${id}"></li>`).join("");
  const idsOf = (list: "employee" | "manager") => getSteps(list).map(({ element }) => element?.id);
  expect(idsOf("employee")).toEqual(["menuHolder65", undefined]);
  expect(idsOf("manager")).toEqual(["menuHolder40", undefined, "menuHolder256", "menuHolder65", undefined]);
});
