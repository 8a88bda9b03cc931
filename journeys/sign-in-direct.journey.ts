/*
 * Follows the ways into the application other than the plain one: by a one-time password, from the
 * HR portal, through a zone, by the earlier entry page and by a social account. Codes are read
 * with codeSentTo after the page has said that one was sent, and are typed with enterCode. Visits
 * from the portal arrive through a link with a token, and several tests follow the person back
 * there and check that the session has ended. Where a language or a name is remembered, separate
 * browser contexts keep one visitor's storage from another's.
 */
import type { Page } from "@playwright/test";
import { codeSentTo, enterCode } from "./code";
import { expect, openAs, openUserMenu, password, signIn, test, typePassword, typeSignIn } from "./people";
import { answer, dismiss, open as openPage, press } from "./screen";

const address = "code.k@kestrin.example";
const message = (page: Page) => page.locator("#lblMsgSend");

test.describe("a person whose project asks for a one-time password", () => {
  test("gets nowhere without it, and in with a new one after a wrong one", async ({ page }) => {
    await page.goto("/CVoxtrelApp/index");
    await page.locator("#txtLoginName").fill("code.k");
    await page.keyboard.press("Enter");
    await page.locator("#password").fill(password);
    await page.keyboard.press("Enter");
    await page.waitForURL("**/send-otp");
    // The page shows only enough of the address and the number to recognise them, though the code
    // goes to the full ones.
    await expect(page.getByLabel("email")).toHaveValue("c****k@kestrin.example");
    await expect(page.getByLabel("Mobile No.")).toHaveValue("4********958");

    // The password alone has opened a session that still owes its code, so asking for an inner
    // page directly leads back to the same step.
    await page.goto("/CVoxtrelApp/pages/landing");
    await page.waitForURL("**/send-otp");

    // There is one button for each way of sending: the second goes to the phone, the first, used
    // further down, to the email address.
    await page.getByRole("button", { name: "Send" }).nth(1).click();
    await page.waitForURL("**/otp-page");
    await expect(page.getByText("sent to your phone")).toBeVisible();
    const first = await codeSentTo(page, "+44 (20) 7946-0958");
    // The wrong code must not be right by chance: if the one sent is 000000, then 111111 is typed.
    await enterCode(page, first === "000000" ? "111111" : "000000");
    await expect(message(page)).toContainText("not right");
    await page.getByRole("button", { name: "OK" }).click();
    await expect(page.locator("#txtOtp")).not.toHaveValue("");

    await page.getByRole("link", { name: "Back" }).click();
    await page.getByRole("button", { name: "Send" }).first().click();
    await page.waitForURL("**/otp-page");
    const second = await codeSentTo(page, address);
    // Two codes can happen to be equal. The first would then be accepted, so it is tried only when
    // it differs.
    if (first !== second) {
      await enterCode(page, first);
      await expect(message(page)).toContainText("not right");
      await page.getByRole("button", { name: "OK" }).click();
    }
    await enterCode(page, second);
    await page.waitForURL("**/pages/voxtrel");
  });

  test("is told when it has expired, also after typing the address", async ({ page }) => {
    await page.goto("/CVoxtrelApp/login");
    // Typed with capitals, while the code is looked up under the address in small letters: the
    // case does not matter for signing in.
    await typePassword(page, "Code2.K@kestrin.example");
    await page.waitForURL("**/send-otp");
    // Without a phone number only one Send button is left, so it can be pressed below without
    // choosing among several.
    await expect(page.getByLabel("Mobile No.")).toBeHidden();
    await page.getByRole("button", { name: "Send" }).click();
    await page.waitForURL("**/otp-page");
    const code = await codeSentTo(page, "code2.k@kestrin.example");
    // Ends the code's life at once through the outbox of the demo, so that the test need not wait
    // for it to run out.
    await page.request.get("/outbox/expire?to=code2.k@kestrin.example");
    await enterCode(page, code);
    await expect(message(page)).toContainText("no longer valid");
    await page.getByRole("button", { name: "OK" }).click();

    await page.getByRole("link", { name: "Back" }).click();
    await page.getByRole("button", { name: "Send" }).click();
    await page.waitForURL("**/otp-page");
    // An expired code does not shut the person out: the one sent after going back is accepted.
    await enterCode(page, await codeSentTo(page, "code2.k@kestrin.example"));
    await page.waitForURL("**/pages/thrumwell");
  });
});

test("a due survey comes first, and the code after it", async ({ page }) => {
  await page.goto("/CVoxtrelApp/index1");
  // The project that asks for codes has no survey in the demo; the session behind this answer does owe its code.
  await page.route("**/authenticate", async (route) => {
    // The request goes on to the service and really signs in. Only the two survey fields of the
    // answer are changed on its way to the page.
    const response = await route.fetch();
    const answer = await response.json();
    await route.fulfill({
      response,
      json: { ...answer, user: { ...answer.user, isSurvey: "Y", enableSurvey: "Y" } },
    });
  });
  await typePassword(page, "code2.k");
  await page.waitForURL("**/pages/Survey");
  await expect(page.getByText("There are no questions for you")).toBeVisible();
  // Leaving the survey leads to the step for the code and not to the first screen, so the survey
  // does not stand in for it.
  await page.locator("main").getByRole("button").click();
  await page.waitForURL("**/send-otp");
  await expect(page.getByLabel("email")).toHaveValue(/@kestrin\.example$/);
});

test.describe("from the HR portal", () => {
  // Presses the link in the entry of the portal's list that contains the name. It takes the short
  // name here, which is why the helper for opening pages is imported as openPage.
  const open = (page: Page, name: string) =>
    page.getByRole("listitem").filter({ hasText: name }).getByRole("link").click();

  test("a person it knows stands on the first screen, whoever was signed in before", async ({ page }) => {
    await signIn(page, "manager");
    await page.goto("/hr-portal/");
    await open(page, "reporter2");
    await page.waitForURL("**/pages/voxtrel");
    // The manager signed in first in this browser. No token of that sign-in may be left beside the
    // new person.
    expect(await page.evaluate(() => localStorage.getItem("jwtToken"))).toBeNull();
    await expect(page.getByText("Tobias Okafor").first()).toBeAttached();
    // An upgrade loads the menus anew.
    await page.evaluate(() => localStorage.setItem("textsVersion", "before"));
    await page.goto("/CVoxtrelApp/pages/messages");
    await expect(page.locator(".user-name")).toBeAttached();
    await openUserMenu(page);
    await page.locator("#userMenu").getByText("HCM Home").click();
    await page.waitForURL("**/hr-portal/?token=*");
  });

  test("HCM Home asks before it deletes what was not sent", async ({ page }) => {
    await page.goto("/hr-portal/open?person=reporter2");
    const words = page.locator("#commentText");
    await words.fill("The saw has lost its guard.");
    // Goes the whole way to the question and answers it, so that both answers start from the same
    // state.
    const leave = async (choice: string) => {
      await openUserMenu(page);
      await page.locator("#userMenu").getByText("HCM Home").click();
      await answer(page, "What you have typed and not sent will be deleted.", choice);
    };
    await leave("No");
    // After "No" the page is still there with the words in it; a page that had been loaded anew
    // would show an empty field.
    await expect(words).toHaveValue("The saw has lost its guard.");
    await leave("Yes");
    await page.waitForURL("**/hr-portal/?token=*");
  });

  test("the home icon above the survey, in place of Log Out, ends the session and leads back there", async ({
    page,
  }) => {
    await page.goto("/hr-portal/open?person=reporter2");
    await page.waitForURL("**/pages/voxtrel");
    await page.goto("/CVoxtrelApp/pages/Survey");
    const home = page.getByRole("link", { name: "HCM Home" });
    await expect(home).toBeVisible();
    await expect(page.getByRole("button", { name: "Log Out" })).toHaveCount(0);
    await home.click();
    await page.waitForURL("**/hr-portal/?token=*");
    // Requests made through the page share its cookies, so this asks with whatever is left of the
    // session. The refusal is read from responseCode in the body.
    const answer = await page.request.post("/ZEdevavara/services/restapi/Administration/loadClients");
    expect(await answer.json()).toMatchObject({ responseCode: 401 });
  });

  test("a sign-in that starts there by password ends there", async ({ page }) => {
    await page.goto("/hr-portal/");
    await page.getByRole("link", { name: "sign in with your password" }).click();
    await page.locator("#username").fill("teamlead");
    await page.locator("#password").fill(password);
    await page.keyboard.press("Enter");
    await page.waitForURL("**/pages/thrumwell");
    await openUserMenu(page);
    await page.locator("#userMenu").getByText("HCM Home").click();
    // This way began without a token, and so the address ends at the slash, while the other tests
    // here come back with "?token=" behind it.
    await page.waitForURL("**/hr-portal/");
    // Whoever sits here next finds no open session, neither by its cookie nor by the way that led here.
    const answer = await page.request.post("/ZEdevavara/services/restapi/Administration/loadClients");
    expect(await answer.json()).toMatchObject({ responseCode: 401 });
    await page.getByRole("link", { name: "sign in with your password" }).click();
    // Seeing the password field means that the link asks again and does not lead straight in.
    await expect(page.locator("#password")).toBeVisible();
  });

  test("a person without an account goes back there", async ({ page }) => {
    await page.goto("/hr-portal/");
    await open(page, "Somebody without an account");
    await expect(page.getByRole("dialog")).toContainText("User does not exist in Quorvane");
    await page.keyboard.press("Escape");
    await page.getByRole("button", { name: "Close" }).click();
    await page.waitForURL("**/hr-portal/?token=*");
  });

  test("a person whose address was corrected keeps the earlier reports by the password, or starts anew", async ({
    page,
  }) => {
    // Is first given to the account by the administrator and then used to come from the portal,
    // where it meets reports made before the correction.
    const corrected = "tobias.okafor@norvale.example";
    await openAs(page, "admin", "poi");
    await page.getByPlaceholder("Search").fill("Okafor");
    await page.keyboard.press("Enter");
    await press(page, "Edit: Tobias Okafor");
    await press(page, "Edit");
    await page.locator("#edit-user").getByLabel("Email").fill(corrected);
    await press(page, "Save");
    // The change of address has to be confirmed as belonging to the same person before it is
    // saved.
    await answer(page, "belong to Tobias Okafor?");
    await dismiss(page, "User updated successfully");

    const comeBy = () => page.goto(`/hr-portal/open?person=${corrected}`);
    // Looked up anew at each use, so it also serves for the second visit, when the question comes
    // again.
    const question = page.getByRole("dialog").filter({ hasText: "To keep your earlier reports" });
    await page.goto("/hr-portal/");
    await comeBy();
    // It leaves for another page, which has the same field.
    await Promise.all([page.waitForEvent("load"), press(question, "Login")]);
    await typeSignIn(page, corrected);
    await openPage(page, "messages");
    // This message belongs to the earlier reports, so it shows that signing in by password has
    // kept them.
    await expect(page.getByText("Could the canteen open at 11:30")).toBeVisible();

    await comeBy();
    // The other answer, from the same link: the person gets in without a password, but the list of
    // messages is empty.
    await press(question, "Go on without them");
    await page.waitForURL("**/pages/voxtrel");
    await openPage(page, "messages");
    await expect(page.getByText("You do not have any messages.")).toBeVisible();
  });

  test("a person reads what the link names, else what was chosen here, else the account's language", async ({
    page,
    browser,
  }) => {
    // The portal's redirect is read and not followed, so that the test can add to its address. The
    // target already carries a query with the token, which is why "&language=24" can simply be
    // appended.
    const comeBy = async (page: Page, language = "") => {
      const answer = await page.request.get("/hr-portal/open?person=reporter", { maxRedirects: 0 });
      await page.goto(`${answer.headers().location}${language}`);
      await page.waitForURL("**/pages/voxtrel");
    };
    const reads = async (page: Page, tag: string, entry: string) => {
      await expect(page.locator("html")).toHaveAttribute("lang", tag);
      // The menus and the texts come by two ways.
      await expect(page.locator("#menuHolder65")).toContainText(entry);
    };
    // Picks a language from the list on the entry page, which counts as a choice made in this
    // browser. It waits for the page to change, so that the choice has taken effect before the
    // next step.
    const choose = async (page: Page, language: string, tag: string) => {
      await page.goto("/CVoxtrelApp/index?name");
      await page.locator("#languages").selectOption(language);
      await expect(page.locator("html")).toHaveAttribute("lang", tag);
    };
    // The account's language is that of its last sign-in by name.
    const own = await (await browser.newContext()).newPage();
    // Happens in a context of its own: the account becomes German, while the browser of "page"
    // knows nothing of a choice.
    await choose(own, "Deutsch", "de");
    await typeSignIn(own, "reporter");

    // This browser starts with language 1. The German that follows can therefore only come from
    // the account.
    await page.goto("/CVoxtrelApp/index");
    await expect(page.getByLabel("Language")).toHaveValue("1");
    await comeBy(page);
    await reads(page, "de", "Vorfall melden");
    // What the link names goes before the account's language.
    await comeBy(page, "&language=24");
    await reads(page, "es", "Informar");
    // Language 11 gets an answer without any texts, and every other language is passed on. The
    // page then stays with the Spanish it had, as checked below.
    await page.route("**/getLanguageLabel", (route) =>
      route.request().postDataJSON().languageId === 11 ? route.fulfill({ json: {} }) : route.fallback(),
    );
    await comeBy(page, "&language=11");
    await reads(page, "es", "Informar");
    // Without a language in the link the account's German is back, so the Spanish of the earlier
    // link was not kept as a choice.
    await comeBy(page);
    await reads(page, "de", "Vorfall melden");

    const mailed = await (await browser.newContext()).newPage();
    // A language in the address of the entry page changes that page but is no choice either:
    // coming from the portal afterwards gives German again.
    await mailed.goto("/CVoxtrelApp/index?language=24");
    await expect(mailed.getByLabel("Idioma")).toHaveValue("24");
    await comeBy(mailed);
    await reads(mailed, "de", "Vorfall melden");

    // French is picked from the list here, so it outlasts the link with Spanish and goes before
    // the account's German.
    await choose(page, "Français", "fr");
    await comeBy(page, "&language=24");
    await comeBy(page);
    await reads(page, "fr", "Signaler");
  });

  test("the acknowledgement page takes the token too and lands on the landing page", async ({ page }) => {
    const answer = await page.request.get("/hr-portal/open?person=reporter", { maxRedirects: 0 });
    // The query with its question mark, ready to be put behind another path. Without a redirect
    // there is no address to read, and the test ends here with an error.
    const token = new URL(answer.headers().location ?? "").search;
    // Waiting begins before the page is opened, as the landing page only passes the person on and
    // could be gone before anyone looks.
    const landed = page.waitForRequest("**/pages/landing");
    await page.goto(`/CVoxtrelApp/acknowledgement${token}`);
    await landed;
    await page.waitForURL("**/pages/voxtrel");
    expect(await page.evaluate(() => sessionStorage.getItem("STACKHOLDERFLAG"))).toBe("false");
  });
});

test("a zone is chosen, and its sign-in page refuses and welcomes in words", async ({ page }) => {
  await page.goto("/CVoxtrelApp/zone");
  await page.getByRole("button", { name: "Register" }).click();
  await expect(page.getByRole("dialog")).toHaveText(/Please select the zone\./);
  await page.getByRole("button", { name: "OK" }).click();
  await page.getByLabel("Zone :").selectOption("Americas");
  await page.getByRole("button", { name: "Register" }).click();
  await page.waitForURL("**/CVoxtrelApp/login");

  await page.locator("#btnLoginText").click();
  // Nothing was typed in either field, but only the name is asked for; the password has its turn
  // later.
  await expect(page.locator(".login-error")).toHaveText("Please enter username.");
  await expect(page.locator(".pass-error")).toBeHidden();
  // The same form refuses for three reasons: a wrong password, an expired one and a locked
  // account. The last two use the right password, so the words come from the state of the account.
  for (const [name, typed, words] of [
    ["reporter.k", "wrong", "Invalid Username or Password."],
    ["expired.k", password, "Password has been expired"],
    ["refused.k", password, "The user account is locked."],
  ] as const) {
    await typePassword(page, name, typed);
    await expect(message(page)).toHaveText(words);
    await page.getByRole("button", { name: "OK" }).click();
    // The name stays in the field after a refusal, and typePassword has to replace it in the next
    // round.
    await expect(page.locator("#txtLoginName")).toHaveValue(name);
  }
  await typePassword(page, "reporter.k");
  await page.waitForURL("**/pages/voxtrel");
  // The zone chosen on the page before has come along through the sign-in, as the string "2".
  expect(await page.evaluate(() => sessionStorage.getItem("sessionZoneId"))).toBe("2");
});

test.describe("the earlier entry page", () => {
  test("remembers the name and leads an expired password to its change", async ({ page }) => {
    await page.goto("/CVoxtrelApp/index1");
    await page.getByLabel("Remember me").check();
    await typePassword(page, "expired.k");
    await page.waitForURL("**/pages/changePassByLogin");
    // The name is kept although the sign-in ended at the change of password and not on the first
    // screen.
    await page.goto("/CVoxtrelApp/index1");
    await expect(page.locator("#txtLoginName")).toHaveValue("expired.k");
    // Taking the mark away is enough to forget the name; no further sign-in is needed before the
    // page is loaded again.
    await page.getByLabel("Remember me").uncheck();
    await page.reload();
    await expect(page.locator("#txtLoginName")).toHaveValue("");
  });
});

test.describe("by a social account", () => {
  async function openNetwork(page: Page) {
    await page.goto("/CVoxtrelApp/index1");
    // The wait for the window is set up before the click that opens it. The caller gets that
    // window, while "page" stays with the one below.
    const opened = page.waitForEvent("popup");
    await page.getByRole("button", { name: "Sign in with Facebook" }).click();
    return opened;
  }

  test("a known address lands in the window that was opened", async ({ page }) => {
    const network = await openNetwork(page);
    await network.getByRole("link", { name: "reporter@norvale.example" }).click();
    await network.waitForURL("**/pages/voxtrel");
  });

  test("an unknown one is told so, and the first window stands at the entry page", async ({ page }) => {
    const network = await openNetwork(page);
    await network.getByRole("link", { name: "stranger@example.org" }).click();
    await expect(network.getByRole("dialog")).toContainText("Your Facebook ID not registered with us.");
    // Listening starts before OK is pressed, since the window closes in answer to it and the event
    // would be missed afterwards.
    const closed = network.waitForEvent("close");
    await network.getByRole("button", { name: "OK" }).click();
    await closed;
    await page.waitForURL("**/CVoxtrelApp/index");
  });
});
