import mark from "../../assets/mark.svg";
import { element } from "../../common/element";
import { text } from "../../common/labels";
import { fillFooterLine } from "../../frame/footer-texts";
import "./entry-page.css";

/**
 * The two halves of every page before sign-in: whose door this is, and what the person came to do. Drawn without a
 * library, so that the entry page stands at once on the slowest phone. Gives the place for the second half.
 */
export function drawFrame(page: HTMLElement): HTMLElement {
  const place = element("main", { className: "entry-form" });
  const logo = element("img", { src: mark, alt: "", width: 56, height: 56 });
  const footer = element("footer", { id: "footerDivId" }, element("p", { className: "footer-line" }));
  const welcome = element("header", { className: "entry-welcome" });
  welcome.append(element("p"), element("h1", {}, logo, " Quorvane®"));
  page.replaceChildren(element("div", { className: "entry" }, welcome, place, footer));
  fillFrameTexts(page);
  return place;
}

/** Again, once the texts of a language have come. */
export function fillFrameTexts(page: HTMLElement) {
  const [welcome, line] = [
    page.querySelector(".entry-welcome p"),
    page.querySelector<HTMLElement>(".footer-line"),
  ];
  if (welcome) welcome.textContent = text("entry_welcomeTo", "WELCOME TO");
  fillFooterLine(line);
}
