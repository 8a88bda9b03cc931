import { text } from "../../common/labels";
import { openInnerPage } from "../../frame/inner-page";
import { AdminOnly } from "../../parts/admin-only";
import { TranslatedList } from "./translated-list";

openInnerPage(
  <AdminOnly>
    <TranslatedList
      kind="action"
      page={{
        omitsClient: true,
        showsZero: true,
        texts: { editTitle: "Edit Action", editName: "Action Name" },
      }}
      heading={text("lblreportActionsList", "Report's Action List")}
      addLabel={text("lnkAddreportActions", "Add Action")}
      nameHeader={text("lblActionName", "New Report Action")}
    />
  </AdminOnly>,
  "Report's Actions",
);
