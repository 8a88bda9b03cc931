import { text } from "../../common/texts/labels";
import { openInnerPage } from "../../frame/inner-page";
import { currentPage } from "../../frame/side-menu-entries";
import { PageNotFound, UnderConstruction } from "./message-pages";

/** The service sends this page for every address below pages/ that has none of its own. */
if (currentPage() === "noPageConfigure")
  openInnerPage(<UnderConstruction />, undefined, { hasSideMenu: false });
else openInnerPage(<PageNotFound />, text("messagePage_notFound", "Page Not Found"));
