import { Checkbox } from "@mantine/core";
import { IconBolt, IconFileImport, IconMessageChatbot, IconTag } from "@tabler/icons-react";
import { useEffect, useRef, useState } from "react";
import { holdsWords } from "../../../../contract/without-accents";
import { save } from "../../../common/request/save";
import type { Query } from "../../../common/request/use-service";
import { confirmation } from "../../../common/screen/dialogs";
import { session } from "../../../common/stores";
import { DataGrid, rowActions, SearchBox } from "../../../parts/grid";
import { IconButton } from "../../../parts/icon-button";
import { chatRoot, isActive, statusVerb } from "../common";
import classes from "../rules.module.css";
import { type Category, gridTexts, type Kind, statusTexts } from "./words";

interface Props {
  list: Query<{ categories: Category[] }>;
  /** The values of the form: a new object after every change. */
  current: { id: number };
  /** Puts a category into the form. */
  onChoose(category: Category): void;
  /** The same by a click, which also moves the focus. Without a category, a new one. */
  onEdit(category?: Category): void;
  onShowTerms(category: Category, kind: Kind): void;
  onImport(): void;
}

function calAIMLEditor({ id }: Category) {
  session.set("sessionCategoryId", id);
  location.assign("ostrel");
}

function columnsOf({ list, onChoose, onEdit, onShowTerms, onImport }: Props) {
  const onActivateInactivate = async (category: Category) => {
    onChoose(category);
    const ask = confirmation(
      `Do you want to ${statusVerb(category)} category ${category.categoryName} ?`,
      "Confirm_msg",
    );
    const body = { categoryId: String(category.id), activeStatus: category.active };
    if (await save(chatRoot, "inActivateCategory", body, { ask, texts: statusTexts, reload: false }))
      list.reload();
  };
  const words = (category: Category) => (
    <div className={classes.wordButtons}>
      <IconButton
        icon={IconBolt}
        label="Action"
        subject={category.categoryName}
        onClick={() => onShowTerms(category, "Action")}
      />
      <IconButton
        icon={IconTag}
        label="Subject"
        subject={category.categoryName}
        onClick={() => onShowTerms(category, "Subject")}
      />
      <IconButton
        icon={IconMessageChatbot}
        label="AIML Editor"
        subject={category.categoryName}
        onClick={() => calAIMLEditor(category)}
      />
    </div>
  );
  return [
    { header: "Category", value: (category: Category) => category.categoryName },
    { header: "Words", cell: words, narrow: true, minWidth: 150 },
    rowActions<Category>({
      header: <IconButton icon={IconFileImport} label="Import Files" onClick={onImport} />,
      name: (category) => category.categoryName,
      edit: onEdit,
      toggle: { isActive, onClick: onActivateInactivate },
    }),
  ];
}

/** The form takes the last row after each search, and after each load unless it was edited during that load. */
function useChooseLast({ list, current, onChoose }: Props, last: Category | undefined, filter: object) {
  const atLoadStart = useRef(current);
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs when a load starts or ends.
  useEffect(() => {
    if (list.isLoading) atLoadStart.current = current;
    else if (last && current === atLoadStart.current) onChoose(last);
  }, [list.isLoading]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs after each search.
  useEffect(() => {
    if (last && !list.isLoading) onChoose(last);
  }, [filter]);
}

export function CategoryList(props: Props) {
  const { list } = props;
  const [filter, setFilter] = useState({ phrase: "", showsInactive: false });
  const shown = list.data?.categories.filter(
    (row) => (filter.showsInactive || isActive(row)) && holdsWords(row.categoryName, filter.phrase),
  );
  useChooseLast(props, shown?.at(-1), filter);
  const showInactiveRecords = () => {
    setFilter({ phrase: "", showsInactive: !filter.showsInactive });
    list.reload();
  };
  return (
    <DataGrid
      label="Category List"
      query={list}
      rows={() => shown}
      rowKey={(category) => category.id}
      current={props.current.id}
      pageSize={6}
      texts={gridTexts}
      add={{ label: "Add New Category", onClick: () => props.onEdit() }}
      toolbar={
        <>
          <SearchBox
            key={String(filter.showsInactive)}
            id="searchTextBox"
            label="Search"
            hasButton
            onSearch={(typed) => setFilter({ ...filter, phrase: typed })}
          />
          <Checkbox
            label="Show Inactive Type"
            checked={filter.showsInactive}
            onChange={showInactiveRecords}
          />
        </>
      }
      columns={columnsOf(props)}
    />
  );
}
