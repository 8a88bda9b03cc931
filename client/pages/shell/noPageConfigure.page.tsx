import { text } from "../../common/labels";
import { signedInUser } from "../../common/user";
import { openInnerPage } from "../../frame/inner-page";
import { activeName } from "../../frame/menu-visits";
import { currentPage } from "../../frame/side-menu-entries";
import { nameOfThisPage, PageNotFound, UnderConstruction } from "./stand-in";

/** The service sends this page for every address below pages/ that has none of its own. */
const name = signedInUser() && nameOfThisPage();
if (currentPage() === "noPageConfigure")
  openInnerPage(<UnderConstruction name={activeName()} />, undefined, { hasSideMenu: false });
else if (name) openInnerPage(<UnderConstruction name={name} />, name);
else openInnerPage(<PageNotFound />, text("standIn_notFound", "Page Not Found"));
