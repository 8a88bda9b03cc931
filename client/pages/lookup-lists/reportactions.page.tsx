/*
 * Opens an inner page with the translated list for entries of kind "action", wrapped in Permitted.
 * It brings its own heading, add label and name header, and replaces two texts of the edit dialog.
 */
import { text, textUnlessEnglish } from "../../common/texts/labels";
import { openInnerPage } from "../../frame/inner-page";
import { Permitted } from "../../frame/permitted";
import { TranslatedList } from "./translated-list";

openInnerPage(
  <Permitted>
    <TranslatedList
      kind="action"
      page={{
        texts: {
          editTitle: textUnlessEnglish("lblActionName", "Edit Action"),
          editName: textUnlessEnglish("lblActionName", "Action Name"),
        },
      }}
      heading={text("lblreportActionsList", "Report's Action List")}
      addLabel={text("lnkAddreportActions", "Add Action")}
      nameHeader={text("lblActionName", "New Report Action")}
    />
  </Permitted>,
  "Report's Actions",
);
