import type { ReactNode } from "react";
import mark from "../assets/mark.svg";
import { FooterLine } from "../frame/footer-line";
import "./entry-page.css";

/** The two halves of every page before sign-in: whose door this is, and what the person came to do. */
export function EntryFrame({ children }: { children: ReactNode }) {
  return (
    <div className="entry">
      <section className="entry-welcome">
        <p>WELCOME TO</p>
        <h1>
          <img src={mark} alt="" width={56} height={56} /> Quorvane®
        </h1>
      </section>
      <section className="entry-form">{children}</section>
      <footer id="footerDivId">
        <FooterLine />
      </footer>
    </div>
  );
}
