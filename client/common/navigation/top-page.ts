import { phone } from "../phone";
import { session } from "../stores";

/** The relative address of a top-level page. */
export const topPage = (name: string) => (location.pathname.includes("/pages/") ? `../${name}` : name);

/** An address to hand to others. A phone's own pages have none that they could open. */
export const publicPage = (name: string) =>
  `${phone().platform === "web" ? `${location.origin}/` : session.get("rootUrl")}CVoxtrelApp/${name}`;
