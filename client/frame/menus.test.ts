/*
 * Checks the user menu and the side menu against what the session and local stores hold, with no
 * server involved. Tests sign a person in by writing those stores, then call the menu functions
 * and compare plain lists of labels, pages or stored keys. The stores are the only link between
 * the steps, so menu lists written once stay in force over several sign-ins within one test. The
 * last test also moves the address, because the marked entry follows from the page's name together
 * with the stored entry.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import { local, session } from "../common/stores";
import { markEntryOfThisPage, sideMenu } from "./side-menu-entries";
import { fixedMenuList } from "./user-menu-entries";

// Vitest lifts this call above the imports, so the menu modules already load with this deployment.
vi.mock("../common/deployment", () => ({ deployment: { managesElsewhere: false } }));

interface Who {
  adminFlag?: "Y" | "N";
  userTypeCode?: "ST" | "TH" | "HM";
  projects?: number;
  adminView?: boolean;
  screenWidth?: number;
}

function signIn({ adminFlag = "N", userTypeCode = "HM", projects = 2, adminView, screenWidth = 1280 }: Who) {
  vi.spyOn(screen, "width", "get").mockReturnValue(screenWidth);
  session.write("USERINFO", { userId: 1, adminFlag, userTypeCode });
  session.write("projectList", Array(projects).fill({}));
  // An omitted adminView leaves the key unset, while false is stored, so the table below covers
  // both ways of having the view off.
  if (adminView !== undefined) session.set("isManagerViewEnabled", adminView);
}

const entry = (menuId: number | string, pageName: string | null, more = {}) => ({
  menuId,
  menuName: `Entry ${menuId}`,
  menuLabelKey: "menu_inbox",
  pageName,
  hasChild: "N",
  ...more,
});

const open = (page: string) => history.replaceState(null, "", `/CVoxtrelApp/pages/${page}`);
const active = () => ["menuId", "menuName", "pageName", "childMenuId"].map((key) => session.get(key));

// signIn never removes the administrator view, so without this clearing a row that turns it on
// would change the menu of the next row.
beforeEach(() => {
  session.clear();
  local.clear();
});

describe("the user menu", () => {
  const own = ["My Profile", "Help Guide", "Help"];
  // Three inputs decide the optional entries: only "HM" gets the registration link, switching
  // needs more than one project, and the administrator view drops both.
  test.each<[string, Who, string[]]>([
    [
      "an administrator who manages several projects",
      { adminFlag: "Y" },
      ["Admin", ...own, "Registration URL", "Switch Company", "Log Out"],
    ],
    [
      "one with a single project",
      { adminFlag: "Y", projects: 1, adminView: false },
      ["Admin", ...own, "Registration URL", "Log Out"],
    ],
    ["an administrator who reports", { adminFlag: "Y", userTypeCode: "ST" }, ["Admin", ...own, "Log Out"]],
    ["the administrator view", { adminFlag: "Y", adminView: true }, ["Manager View", ...own, "Log Out"]],
    ["a manager", {}, [...own, "Registration URL", "Switch Company", "Log Out"]],
    ["a team lead", { userTypeCode: "TH" }, [...own, "Log Out"]],
    [
      "a team lead on a phone, which has no guide",
      { userTypeCode: "TH", screenWidth: 360 },
      ["My Profile", "Help", "Log Out"],
    ],
  ])("of %s", (_who, who, labels) => {
    signIn(who);
    expect(fixedMenuList().map((shown) => shown.menuLabel)).toEqual(labels);
  });

  test("speaks the language of the browser, and leads back to the HR portal", () => {
    signIn({ userTypeCode: "ST" });
    // A function, so that each expectation builds the menu again from the language stored just
    // before it.
    const labels = () => fixedMenuList().map((shown) => shown.menuLabel);
    local.set("selectedLanguageId", 11);
    expect(labels()).toEqual(["Mijn profiel", "Helpen", "Helpen", "Uitloggen"]);
    local.set("selectedLanguageId", 24);
    expect(labels()).toEqual(["Mi perfil", "Ayudar", "Ayudar", "Cerrar sesión"]);
    local.set("selectedLanguageId", 8);
    // A stored label wins over the built-in translation.
    local.write("languageLabelList", { default_accountheader: "Min profil" });
    expect(labels()[0]).toBe("Min profil");
    local.set("isHcmLogin", true);
    local.set("hcmUrl", "https://portal.example/");
    expect(fixedMenuList().at(-1)).toMatchObject({
      menuLabel: "HCM Home",
      pageUrl: "https://portal.example/",
    });
  });
});

describe("the side menu", () => {
  test("holds what the person may see, each with a page that exists", () => {
    session.write("ADMINPARENT_MENULIST", [
      entry(1, "NULL"),
      entry(2, null),
      entry(3, "old.do?x=1"),
      entry("12", "", { hasChild: "Y" }),
      entry(5, "reports", { menuLabelKey: "menu_reports" }),
    ]);
    // Entry 412 names its parent as the number 12 while the parent's id is the string "12", so
    // they meet only because both are compared as strings. Entry 9 has no parent in the list and
    // appears nowhere.
    session.write("ADMINCHILD_MENULIST", [
      entry(412, "rule", { parentMenuId: 12 }),
      entry(9, "rule", { parentMenuId: 99 }),
    ]);
    signIn({});
    const shown = sideMenu();
    // "NULL", null, an old ".do" address and an empty name all fall back to the same page. Entry 5
    // is gone, since reports are for administrators.
    expect(shown.map(({ visit }) => [visit.id, visit.page])).toEqual([
      [1, "noPageConfigure"],
      [2, "noPageConfigure"],
      [3, "noPageConfigure"],
      ["12", "noPageConfigure"],
    ]);
    expect(shown[3]?.children).toEqual([{ id: "12", name: "Entry 412", page: "rule", childId: 412 }]);
    signIn({ adminFlag: "Y" });
    expect(sideMenu()).toHaveLength(5);
    // The administrator view replaces the stored menu altogether: five entries become two.
    signIn({ adminFlag: "Y", adminView: true });
    expect(sideMenu().map(({ visit }) => visit.page)).toEqual(["administration", "poi"]);
  });

  test("marks the entry of the page, however the person came there", () => {
    signIn({});
    session.write("ADMINPARENT_MENULIST", [entry(65, "voxtrel"), entry(7, "", { hasChild: "Y" })]);
    session.write("ADMINCHILD_MENULIST", [entry(412, "messages", { parentMenuId: 7 })]);
    // Right after the sign-in only the first entry's id and name are known.
    session.set("menuId", 65);
    session.set("menuName", "Entry 65");
    open("voxtrel");
    markEntryOfThisPage();
    // The page was not filled in from the menu: the stored entry already counts as active, so its
    // values are written back, and the missing ones come out as the text "undefined".
    expect(active()).toEqual(["65", "Entry 65", "undefined", "undefined"]);
    // By a link that passes the menu by.
    open("messages.html?from=badge");
    markEntryOfThisPage();
    // The id is the parent's, while name, page and child id are the child's. The file ending does
    // not hinder the match with "messages".
    expect(active()).toEqual(["7", "Entry 412", "messages", "412"]);
    // A page that is in no menu changes nothing.
    open("account-page");
    markEntryOfThisPage();
    expect(active()).toEqual(["7", "Entry 412", "messages", "412"]);
  });
});
