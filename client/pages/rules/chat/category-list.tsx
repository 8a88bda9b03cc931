import { IconBolt, IconFileImport, IconMessageChatbot, IconTag } from "@tabler/icons-react";
import { save } from "../../../common/request/save";
import type { Query } from "../../../common/request/use-service";
import { confirmation } from "../../../common/screen/dialogs";
import { session } from "../../../common/stores";
import { DataGrid, rowActions, useInactiveFilter } from "../../../parts/grid";
import { IconButton } from "../../../parts/icon-button";
import { chatRoot, isActive, statusVerb } from "../common";
import classes from "../rules.module.css";
import { type Category, gridTexts, type Kind, statusTexts } from "./words";

interface Props {
  list: Query<{ categories: Category[] }>;
  /** The id of the category in the form. */
  current: number;
  /** Puts a category into the form. */
  onEdit(category: Category): void;
  onShowTerms(category: Category, kind: Kind): void;
  onImport(): void;
}

function calAIMLEditor({ id }: Category) {
  session.set("sessionCategoryId", id);
  location.assign("ostrel");
}

function onActivateInactivate(category: Category) {
  const message = `Do you want to ${statusVerb(category)} category ${category.categoryName} ?`;
  const body = { categoryId: String(category.id), activeStatus: category.active };
  return save(chatRoot, "inActivateCategory", body, {
    ask: confirmation(message, "Confirm_msg"),
    texts: statusTexts,
  });
}

export function CategoryList({ list, current, onEdit, onShowTerms, onImport }: Props) {
  const inactive = useInactiveFilter({ label: "Show Inactive Type" });
  const words = (category: Category) => {
    const buttons = [
      { icon: IconBolt, label: "Action", onClick: () => onShowTerms(category, "Action") },
      { icon: IconTag, label: "Subject", onClick: () => onShowTerms(category, "Subject") },
      { icon: IconMessageChatbot, label: "AIML Editor", onClick: () => calAIMLEditor(category) },
    ];
    return (
      <div className={classes.wordButtons}>
        {buttons.map((button) => (
          <IconButton key={button.label} subject={category.categoryName} {...button} />
        ))}
      </div>
    );
  };
  return (
    <DataGrid
      label="Category List"
      query={list}
      rows={(answer) => answer.categories.filter(inactive.isShown)}
      rowKey={(category) => category.id}
      current={current}
      pageSize={6}
      texts={gridTexts}
      search={{ id: "searchTextBox", hasButton: true, by: (category) => category.categoryName }}
      toolbar={inactive.checkbox}
      columns={[
        { header: "Category", value: (category) => category.categoryName },
        { header: "Words", cell: words, narrow: true, minWidth: 150 },
        rowActions<Category>({
          header: <IconButton icon={IconFileImport} label="Import Files" onClick={onImport} />,
          name: (category) => category.categoryName,
          edit: onEdit,
          toggle: { isActive, onClick: onActivateInactivate },
        }),
      ]}
    />
  );
}
