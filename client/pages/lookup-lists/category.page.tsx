import { text } from "../../common/labels";
import { openInnerPage } from "../../frame/inner-page";
import { AdminOnly } from "../../parts/admin-only";
import { TranslatedList } from "./translated-list";

openInnerPage(
  <AdminOnly>
    <TranslatedList
      kind="category"
      page={{
        omitsClient: true,
        texts: { addType: text("labelCategoryType", "Positive/Negative Category") },
      }}
      heading={text("lblCategoryList", "Category List")}
      addLabel={text("addCategoryTitle", "Add Category")}
      nameHeader={text("LblNewCategoryName", "Category Name")}
    />
  </AdminOnly>,
  "Category",
);
