import { isApplication, session } from "../stores";

/** The relative address of a top-level page. */
export const topPage = (name: string) => (location.pathname.includes("/pages/") ? `../${name}` : name);

/** An address to hand to others. A phone's own pages have none that they could open. */
export const publicPage = (name: string) =>
  `${isApplication ? session.get("rootUrl") : `${location.origin}/`}CVoxtrelApp/${name}`;
