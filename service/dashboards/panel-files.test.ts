/*
 * Tests how files uploaded for dashboard panels are served, against one service started for all
 * the tests. A page is first asked for in its folder, which needs a session and leads on to an
 * address with a key; that address then serves the page and the pictures beside it without a
 * session. Before each test a page and a picture are uploaded again to project 25, but what a test
 * puts into project 23 stays.
 */
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import type { EditedRow } from "../../contract/dashboards";
import { type Person, startTestService, type TestService } from "../testing/service";

const root = "restConfigureTitleWsUrl";
/**
 * Project 25 is the middle number; what goes to project 23 is found under client12_23_33.
 */
const folder = "/resources/images/client12_25_35";
const picture = Buffer.from("89504e470d0a1a0a", "hex");
let service: TestService;
let admin: Person;
beforeAll(async () => {
  service = await startTestService();
  admin = await service.as("admin.k");
});
afterAll(() => service.close());

/** Uploads a file for a panel of the folder, or saves the panel without one. */
async function upload(
  titleCode: string,
  imageFileName = "",
  content: Uint8Array | string = "",
  projectId = 25,
) {
  const page = { clientId: -1, userId: -1, pageName: "Thrumwell", pageConfigTitleId: -1, projectId };
  const { configurePage = [] } = await admin.call(root, "loadConfigPageTitles", {
    ...page,
    projectGroupId: -1,
  });
  const row = configurePage.find((one) => one.titleCode === titleCode) ?? {};
  // A save replaces the whole row, so the loaded values go back along with the file, as text.
  const texts = Object.fromEntries(Object.entries(row).map(([key, value]) => [key, String(value)]));
  const titleFile = Buffer.from(content).toString("base64");
  const edited = { ...texts, imageFileName, titleFile } as EditedRow;
  const body = { ...page, pageTitleConfigurationList: [edited] };
  expect((await admin.call(root, "updateConfigPageTitlesList", body)).responseCode).toBe(100);
}
beforeEach(async () => {
  // The folders in the name are expected to be dropped, as the tests ask for my%20notes.html.
  await upload("PCHRT4", "../../my notes.html", '<!DOCTYPE html><img src="site plan.png">');
  await upload("PCHRT6", "site plan.png", picture);
});

const get = (url: string, { cookie }: Person, place?: string) =>
  service.app.inject({ url, headers: { cookie, ...(place && { "sec-fetch-dest": place }) } });

/** Where the frame of a page is led to. */
async function opened(name = "my%20notes.html") {
  const { statusCode, headers } = await get(`${folder}/${name}`, admin, "iframe");
  expect(statusCode).toBe(302);
  return String(headers.location);
}

/** The same for a tab that was opened yesterday. The embedded database shares this clock, and would end sessions ahead. */
async function openedYesterday() {
  // Reads the real time, then holds the clock a day behind it until it is restored, even when the
  // request fails.
  vi.spyOn(Date, "now").mockReturnValue(Date.now() - 24 * 60 * 60 * 1000);
  return opened().finally(() => vi.restoreAllMocks());
}

test("an uploaded page is served in a sandbox, as it was written, and outlives a save without a file", async () => {
  await upload("PCHRT4");
  const page = await get(await opened(), service.stranger, "iframe");
  // The page comes first, letter by letter, and a script is appended after it.
  expect(page.body).toMatch(/^<!DOCTYPE html><img src="site plan.png"><!----><script>.*<\/script>$/s);
  expect(page.headers).toMatchObject({
    "content-type": "text/html; charset=utf-8",
    "content-security-policy": expect.stringMatching(
      /^sandbox allow-scripts (?!.*same-origin).*form-action 'none'/,
    ),
  });
});

test("a page in UTF-16 stays as it is", async () => {
  // The mark at the start becomes the bytes ff fe, which are not UTF-8, so uploadOf stores the
  // page without a charset. Comparing raw bytes shows that no script was appended.
  const written = Buffer.from("\ufeff<p>Grüße", "utf16le");
  await upload("PCHRT4", "wide.html", written);
  expect((await get(await opened("wide.html"), admin, "iframe")).rawPayload).toEqual(written);
});

test("without a key, the files are there for those alone who answer reports in the project", async () => {
  const colleague = await service.as("manager.k");
  for (const file of ["my%20notes.html", "site%20plan.png"]) {
    // No session, another admin account, a manager without access to this project, and an address
    // that joins project 23 to the last number of the folder.
    const refused = [
      await get(`${folder}/${file}`, service.stranger, "iframe"),
      await get(`${folder}/${file}`, await service.as("admin"), "iframe"),
      await get(`${folder}/${file}`, colleague, "iframe"),
      await get(`/resources/images/client12_23_35/${file}`, colleague, "iframe"),
    ];
    expect(refused.map((answer) => answer.statusCode)).toEqual([404, 404, 404, 404]);
  }
  expect((await get(`${folder}/site%20plan.png`, admin)).rawPayload).toEqual(picture);

  await upload("PCHRT4", "plans.html", "<p>Plans", 23);
  await upload("PCHRT6", "plan.png", picture, 23);
  const statuses = async (name: string) => {
    const person = await service.as(name);
    const files = ["plans.html", "plan.png"].map((file) =>
      get(`/resources/images/client12_23_33/${file}`, person, "iframe"),
    );
    return (await Promise.all(files)).map(({ statusCode }) => statusCode);
  };
  // The manager who was refused above gets the files of project 23: the page leads on with 302,
  // while the picture is served at once.
  expect(await statuses("manager.k")).toEqual([302, 200]);
  for (const name of ["reporter.k", "stakeholder.k"]) expect(await statuses(name)).toEqual([404, 404]);
});

test("a page's frame gets the pictures beside it, as they are now, until its key ends", async () => {
  // The key holds for the folder, so the page's name can be swapped for the picture's.
  const address = (await opened()).replace("my%20notes.html", "site%20plan.png");
  const shown = await get(address, service.stranger, "image");
  expect([shown.rawPayload, shown.headers["access-control-allow-origin"]]).toEqual([picture, "*"]);
  const newer = Buffer.concat([picture, picture]);
  await upload("PCHRT6", "site plan.png", newer);
  expect((await get(address, service.stranger, "image")).rawPayload).toEqual(newer);

  // The other project needs a picture of the same name, or the 404 for foreign could also come
  // from a missing file.
  await upload("PCHRT6", "site plan.png", picture, 23);
  expect((await get("/resources/images/client12_23_33/site%20plan.png", admin)).statusCode).toBe(200);
  const foreign = await get(address.replace("client12_25_35", "client12_23_33"), service.stranger, "image");
  // The ten digits are the key's end; raised by one, they no longer fit the rest of the key.
  const later = address.replace(/\/(\d{10})-/, (_, end) => `/${Number(end) + 1}-`);
  const forged = await get(later, service.stranger, "image");
  const ended = (await openedYesterday()).replace("my%20notes.html", "site%20plan.png");
  const late = await get(ended, service.stranger, "image");
  expect([foreign, forged, late].map((answer) => answer.statusCode)).toEqual([404, 404, 404]);
});

test("a page stands at no address of its own, and a frame that comes back late gets another key", async () => {
  const address = await opened();
  // Opened as a document of its own, a page is refused even to an admin, with or without a key.
  expect((await get(`${folder}/my%20notes.html`, admin, "document")).statusCode).toBe(403);
  expect((await get(address, admin, "document")).statusCode).toBe(403);
  // Without https, browsers do not tell the place.
  expect((await get(address, service.stranger)).statusCode).toBe(404);
  expect((await get(address, admin)).statusCode).toBe(200);
  // With a session, an ended key leads to a new address, which then opens for a stranger.
  const again = await get(await openedYesterday(), admin, "iframe");
  expect((await get(String(again.headers.location), service.stranger, "iframe")).statusCode).toBe(200);
});
