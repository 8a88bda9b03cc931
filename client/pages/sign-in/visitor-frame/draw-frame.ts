import mark from "../../../assets/mark.svg";
import { element } from "../../../common/screen/element";
import { text } from "../../../common/texts/labels";
import { fillFooterLine } from "../../../frame/footer-texts";
import "./visitor-frame.css";

/** The frame of the pages before sign-in, drawn without React, so that the entry page is light. Returns the form's place. */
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

/** Call it again after a change of language. */
export function fillFrameTexts(page: HTMLElement) {
  const [welcome, line] = [
    page.querySelector(".entry-welcome p"),
    page.querySelector<HTMLElement>(".footer-line"),
  ];
  if (welcome) welcome.textContent = text("entry_welcomeTo", "WELCOME TO");
  fillFooterLine(line);
}
