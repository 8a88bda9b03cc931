/*
 * Runs the app while its text nodes are joined or swapped behind its back, and checks that what is
 * shown still follows the app's own changes. The first test injects translate into the page, where
 * a timer rewrites the texts in one of two ways, so the expected words are in capitals. The second
 * does the joining and replacing by hand on a single paragraph.
 */
import { openMap } from "./maps";
import { expect, signIn, test } from "./people";
import { open } from "./screen";

/**
 * Translates into capitals as browsers do, also what appears later. Chrome and Edge join the texts that stand beside each
 * other and put an element there, Safari puts another text in the place of each.
 */
function translate(way: "elements" | "texts") {
  const translated = new Map<Text, string>();
  const replace = (text: Text) => {
    // nextSibling is read afresh because next has just left the tree. “1”, “ of ” and “8” end as
    // “1 OF 8” in one font element, and the two later nodes are detached.
    for (let next = text.nextSibling; way === "elements" && next instanceof Text; next = text.nextSibling) {
      text.data += next.data;
      next.remove();
    }
    const capitals = new Text(text.data.toUpperCase());
    // Remembers what was put in, so that a text is left alone until other data is written into it.
    translated.set(capitals, capitals.data);
    if (way === "texts") return text.replaceWith(capitals);
    const font = document.createElement("font");
    font.append(capitals);
    text.replaceWith(font);
  };
  setInterval(() => {
    const root = document.querySelector("#root");
    const walker = root && document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
    // Collected before anything is replaced, because replacing changes the tree under the walker.
    // A text that was joined to an earlier one in the same round has no parent by then and is
    // skipped.
    const texts: Text[] = [];
    while (walker?.nextNode()) texts.push(walker.currentNode as Text);
    for (const text of texts) if (text.parentNode && translated.get(text) !== text.data) replace(text);
  }, 50);
}

for (const way of ["elements", "texts"] as const)
  test(`a page that the browser translates, with ${way} of its own, shows what is so`, async ({ page }) => {
    // Playwright passes the function on as source and runs it before the page's scripts, so it can
    // use its argument and browser globals, but nothing from this module.
    await page.addInitScript(translate, way);
    await signIn(page, "reporter");
    const anonymous = page.getByLabel("Report Anonymously");
    const note = page.locator("#anonymityNote");
    await expect(note).toHaveText(/^YOUR PERSONAL INFORMATION WILL NOT BE EXPOSED [^a-z]+$/);
    // As when another language is chosen.
    await page.evaluate(() => {
      for (const font of document.querySelectorAll("#root font")) font.replaceWith(font.cloneNode(true));
    });
    await anonymous.uncheck();
    await expect(note).toHaveText("YOUR IDENTITY IS VISIBLE TO RESPONDER.");
    await anonymous.check();
    await expect(note).toHaveText(/^YOUR PERSONAL INFORMATION WILL NOT BE EXPOSED [^a-z]+$/);

    await signIn(page, "manager");
    const places = page.getByRole("table", { name: "Location" });
    const first = places.getByRole("row").nth(1);
    await expect(first).toHaveText(/^MAIN BUILDING/);
    await places.getByRole("button", { name: "Location" }).click();
    await expect(first).toHaveText(/^CANTEEN/);

    await open(page, "inbox");
    const ticks = page.locator(".inbox-row input");
    const junk = page.locator("#lblMarkAsJunk");
    for (const count of [1, 2]) {
      await ticks.nth(count).check();
      await expect(junk).toHaveText(`MARK AS JUNK (${count})`);
    }

    await signIn(page, "maps");
    await openMap(page, "Glimmra", 138);
    const period = page.locator("#timeExtent");
    await expect(period).toHaveText(/^[A-Z]{3} \d{4} – [A-Z]{3} \d{4}$/);
    const before = await period.innerText();
    await page.getByRole("slider", { name: "From month" }).press("ArrowRight");
    await expect(period).not.toHaveText(before);
  });

test("texts that a translator joins first and replaces later are brought back together", async ({ page }) => {
  await signIn(page, "reporter");
  const shown = await page.evaluate(async () => {
    const line = document.body.appendChild(document.createElement("p"));
    const [first, middle, last] = [new Text("1"), new Text(" of "), new Text("8")] as const;
    line.append(first, middle, last);
    // A timer fires after pending mutation callbacks, so whatever observes the paragraph has seen
    // the change by then.
    const noted = () => new Promise((done) => setTimeout(done));
    const join = async () => {
      await noted();
      first.data = String(line.textContent);
      for (const text of [middle, last]) text.remove();
      await noted();
    };
    await join();
    first.nodeValue = "2";
    // Read in the same task as the write: setting one text must already have brought the other two
    // back, from a lone “1 of 8” to “2 of 8”.
    const found = [line.textContent];
    await join();
    first.replaceWith(new Text("2 VON 8"));
    await noted();
    last.nodeValue = "9";
    return [...found, line.textContent];
  });
  expect(shown).toEqual(["2 of 8", "2 of 9"]);
});
