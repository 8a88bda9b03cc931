import { text } from "../../common/labels";
import { session } from "../../common/stores";
import { signedInUser } from "../../common/user";
import { openInnerPage } from "../../frame/inner-page";
import { currentPage } from "../../frame/side-menu-entries";
import { nameOfThisPage, PageNotFound, UnderConstruction } from "./stand-in";

/** The service sends this page for every address below pages/ that has none of its own. */
const name = signedInUser() && nameOfThisPage();
if (currentPage() === "noPageConfigure")
  openInnerPage(<UnderConstruction name={session.get("menuName")} />, undefined, { hasSideMenu: false });
else if (name) openInnerPage(<UnderConstruction name={name} />, name);
else openInnerPage(<PageNotFound />, text("standIn_notFound", "Page Not Found"));
