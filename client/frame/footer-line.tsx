import { fillFooterLine } from "./footer-texts";

/** The rights notice and the version, on pages before and after sign-in. The support desk's button comes with them. */
export const FooterLine = () => <p className="footer-line" ref={fillFooterLine} />;
