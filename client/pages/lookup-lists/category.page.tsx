/*
 * Opens the category list as a page of its own, without templates and without isMain, so its
 * entries are edited with a text per language.
 */
import { text } from "../../common/texts/labels";
import { openInnerPage } from "../../frame/inner-page";
import { Permitted } from "../../frame/permitted";
import { TranslatedList } from "./translated-list";

openInnerPage(
  <Permitted>
    <TranslatedList
      kind="category"
      page={{
        texts: { addType: text("labelCategoryType", "Positive/Negative Category") },
      }}
      heading={text("lblCategoryList", "Category List")}
      addLabel={text("addCategoryTitle", "Add Category")}
      nameHeader={text("LblNewCategoryName", "Category Name")}
    />
  </Permitted>,
  "Category",
);
