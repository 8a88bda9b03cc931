import { hasSeveralCompanies } from "../../common/signed-in/company";
import { text } from "../../common/texts/labels";
import { Note } from "../../parts/note";

/** Above each of these lists: whoever changes an entry changes it for the other companies, too. */
export const SharedListNote = () =>
  hasSeveralCompanies() && (
    <Note>{text("lookup_sharedList", "All companies of your organization share this list.")}</Note>
  );
