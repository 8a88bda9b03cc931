import mark from "../../assets/mark.svg";
import { text } from "../../common/texts/labels";
import { openHelpPage } from "./open-help-page";
import "./message-page.css";

const title = text("userMenu_about", "About Quorvane");

const AboutUs = () => (
  <section className="message-page">
    <h1>{title}</h1>
    <img src={mark} alt="Logo" title="Logo" width={120} />
    <p id="spnCopyright">{text("footer_copyright", "© 2023 Quorvane")}</p>
    <p id="spnVersion">{text("footer_version", "Version 2022.04.01")}</p>
  </section>
);

openHelpPage(<AboutUs />, title);
