/*
 * Tells which login opens each page, and which steps lead to a page that cannot simply be opened.
 * The table holds the exceptions, loginFor derives the rest from the form of the address, and
 * visitorOf makes a function of it that puts a browser page into that login's session. What a
 * sign-in leaves behind is kept in a map for the whole module, so later pages skip the form.
 */
import type { Cookie, Page } from "@playwright/test";
import { base } from "../build/pages";
import {
  addMember,
  enterMailedCode,
  newInviteCode,
  ownPassword,
  signInWith,
  uniqueName,
} from "./credentials";
import { password, signIn, typePassword } from "./people";
import { press } from "./screen";

/** How a person comes to each page. Most are simply opened by the administrator. */
interface Arrival {
  /** A login of the demo, or nobody. */
  as?: string | null;
  /** For a page that another one hands over to. */
  open?(page: Page): Promise<unknown>;
  /** For a page that only passes people on. */
  endsAt?: string;
}

/**
 * Does not wait for a page to follow, because its callers end at different ones: a code, an
 * expired password or the security questions.
 */
async function startSignIn(page: Page, name: string, typed = password) {
  await page.goto(`${base}index`);
  await signInWith(page, name, typed);
}

/**
 * The invite code asks for a mailed code at sign-in, so the new member is held up on the page that
 * sends it.
 */
async function owingCode(page: Page) {
  const member = await addMember(page.request, await newInviteCode(page.request, { code: true }), {
    newPassword: ownPassword,
  });
  // A browser that has just proved the mailbox is asked for no other code.
  await page.context().clearCookies();
  await startSignIn(page, member.loginName, ownPassword);
}

async function enterInviteCode(page: Page, query = "") {
  const code = await newInviteCode(page.request);
  await page.goto(`${base}pages/registerInviteCode${query}`);
  await page.locator("#txtInviteCode").fill(code);
  await press(page, "Next");
}

const stranger = (open?: Arrival["open"]): Arrival => ({ as: null, open });

export const arrivals: Record<string, Arrival> = {
  "send-otp": stranger(owingCode),
  "otp-page": stranger(async (page) => {
    await owingCode(page);
    await page.getByRole("button", { name: "Send" }).first().click();
  }),
  "pages/Survey": stranger(async (page) => {
    await page.goto(`${base}index1`);
    await typePassword(page, "survey");
  }),
  "pages/changePassAfterLogin": stranger((page) => startSignIn(page, "expired.k")),
  "pages/register": stranger(enterInviteCode),
  "pages/invRegister": stranger((page) => enterInviteCode(page, "?form=invRegister")),
  "pages/createPassword": stranger(async (page) => {
    const email = `${uniqueName()}@mail.example`;
    await enterInviteCode(page);
    await page.locator("#txtFirstName").fill("Ada");
    await page.locator("#txtLastName").fill("Quinn");
    await page.locator("#registertxtEmailId").fill(email);
    await page.locator("#txtUserName").fill(uniqueName());
    await page.keyboard.press("Enter");
    await enterMailedCode(page, email);
  }),
  "pages/createUserQueAnswer": stranger(async (page) => {
    const member = await addMember(page.request, await newInviteCode(page.request, { questions: true }), {
      newPassword: ownPassword,
    });
    await startSignIn(page, member.loginName, ownPassword);
  }),
  "pages/registerInviteCode": stranger(),
  "pages/forgot_password": stranger(),
  "pages/forgot_username": stranger(),
  "pages/create-account1": stranger(),
  "pages/registration": stranger(),
  "pages/FacebookRedirect": { as: null, endsAt: "index" },
  "pages/voxtrel": { as: "reporter" },
  "pages/messages": { as: "reporter" },
  "pages/inbox-student": { as: "reporter" },
  "pages/stackholderfeedback": { as: "stakeholder" },
};

const sessions = new Map<string, { cookies: Cookie[]; stores: string }>();

/** Signs in once for each login, and gives later tabs what that sign-in left in the browser. */
async function resume(page: Page, login: string) {
  const known = sessions.get(login);
  if (!known) {
    await signIn(page, login);
    // The stores are copied once, so the page has to be done with its requests, or the copy could
    // lack what an answer still writes.
    await page.waitForLoadState("networkidle");
    // Cookies would not be enough: sessionStorage belongs to a single tab and a new one starts
    // without it.
    const stores = await page.evaluate(() => JSON.stringify([localStorage, sessionStorage]));
    sessions.set(login, { cookies: await page.context().cookies(), stores });
    return;
  }
  await page.context().addCookies(known.cookies);
  // Stores belong to an origin, so the page must be at one of its addresses before they can be
  // filled. A JSON file does for that and runs no script of the application on half-filled stores.
  await page.goto(`${base}messages/messages_en_us.json`);
  await page.evaluate((stores) => {
    const [local, session] = JSON.parse(stores);
    Object.assign(localStorage, local);
    Object.assign(sessionStorage, session);
  }, known.stores);
}

/** The login that opens a page; null for a stranger's. */
export function loginFor(address: string) {
  const usual = address.startsWith("pages/") ? "admin" : address.includes("/") ? "maps" : null;
  // The default steps in for undefined and not for null, so a stranger's page stays null.
  // "pages/poi" is not in the table and gives "admin", "index" gives null, and an address with a
  // slash outside "pages/" gives "maps".
  const { as: login = usual } = arrivals[address] ?? {};
  return login;
}

export function visitorOf(address: string) {
  const login = loginFor(address);
  return async (page: Page) => login && resume(page, login);
}
