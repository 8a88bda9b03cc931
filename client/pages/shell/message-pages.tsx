/*
 * Provides the screens that stand in for a page that cannot be shown: one with a drawn barrier for
 * pages under construction, and one for unknown addresses that offers links from the side menu
 * instead.
 */
import { text } from "../../common/texts/labels";
import { linkTo } from "../../frame/side-menu";
import { currentPage, sideMenu } from "../../frame/side-menu-entries";
import "./message-page.css";

/** The pages that the person can go to from here, without opening the menu first. */
function OtherPages() {
  // Looks at the top level of the menu only. Entries with children are left out and their children
  // are not listed, and neither is the current page, which would lead back here.
  const others = sideMenu().filter(({ visit, children }) => !children && visit.page !== currentPage());
  return (
    <ul>
      {others.map(({ visit }) => (
        <li key={visit.id}>
          <a {...linkTo(visit)}>{visit.name}</a>
        </li>
      ))}
    </ul>
  );
}

/**
 * The title is given twice: as the accessible name of the picture, and as the text that browsers
 * show on hover.
 */
const Barrier = ({ title }: { title: string }) => (
  <svg viewBox="0 0 240 112" role="img" aria-label={title}>
    <title>{title}</title>
    <path d="M20 105h200" stroke="#b6c5ca" strokeWidth="4" strokeLinecap="round" />
    <path d="M58 105 74 37m92 68-16-68" stroke="#0f3d4c" strokeWidth="7" strokeLinecap="round" />
    <rect x="40" y="27" width="160" height="30" rx="6" fill="#ffd9a0" />
    <path d="m62 57 22-30h20L82 57Zm44 0 22-30h20l-22 30Zm44 0 22-30h20l-22 30Z" fill="#0f6478" />
    <circle cx="72" cy="11" r="11" fill="#f2a65a" />
    <circle cx="168" cy="11" r="11" fill="#f2a65a" />
  </svg>
);

/** For menu entries that name no usable page. */
export function UnderConstruction() {
  const title = text("messagePage_construction", "Under Construction");
  return (
    <section className="message-page">
      <Barrier title={title} />
      <h1>{title}</h1>
    </section>
  );
}

export const PageNotFound = () => (
  <section className="message-page">
    <h1>{text("messagePage_oops", "OOps !!!")}</h1>
    <p>{text("messagePage_notFound", "Page Not Found")}</p>
    <p>{text("messagePage_useMenu", "Try out options from menu bar.")}</p>
    <OtherPages />
  </section>
);
