import { Checkbox } from "@mantine/core";
import { IconMessageSearch, IconSearch } from "@tabler/icons-react";
import { useState } from "react";
import { requestContext } from "../../../common/signed-in/user";
import type { Alias } from "../../../common/texts/use-aliases";
import { openInnerPage } from "../../../frame/inner-page";
import { namedByMenu } from "../../../frame/side-menu-entries";
import { DataGrid } from "../../../parts/grid";
import { IconButton } from "../../../parts/icon-button";
import { ListPage, Panel } from "../../../parts/list-page";
import { trackerColumns } from "./people-columns";
import { CommentSearchDialog, CustomPersonDialog } from "./people-dialogs";
import { type TrackerSearch, TrackerSearchRow, useTrackedPeople } from "./people-list";
import { useTrackerAliases } from "./use-tracker-aliases";
import { WindowPager } from "./window-pager";

type View = { page: number; search?: TrackerSearch; showsInactive: boolean };
type Dialog = "person" | "comments";

interface ToolsProps {
  alias: Alias;
  showsSearch: boolean;
  onToggleSearch(): void;
  onOpen(dialog: Dialog): void;
}

const Tools = ({ alias, showsSearch, onToggleSearch, onOpen }: ToolsProps) => (
  <>
    <IconButton
      icon={IconMessageSearch}
      label={alias("commentSearch", "Comment Search")}
      onClick={() => onOpen("comments")}
    />
    <IconButton
      icon={IconSearch}
      label={alias("search", "Search rule")}
      aria-expanded={showsSearch}
      onClick={onToggleSearch}
    />
  </>
);

function Tracker() {
  const alias = useTrackerAliases(
    requestContext().languageId,
    "Please , map the language label for selected language",
  );
  const [view, setView] = useState<View>({ page: 1, showsInactive: false });
  const people = useTrackedPeople(view.page, view.search, view.showsInactive);
  const [showsSearch, setShowsSearch] = useState(false);
  const [dialog, setDialog] = useState<Dialog>();
  const closeDialog = () => setDialog(undefined);
  const search = (wanted?: TrackerSearch) => setView({ ...view, page: 1, search: wanted });
  // A search that is out of sight must not go on hiding people.
  const showHideSearch = () => {
    setShowsSearch(!showsSearch);
    if (view.search) search(undefined);
  };
  const tools = (
    <Tools alias={alias} showsSearch={showsSearch} onToggleSearch={showHideSearch} onOpen={setDialog} />
  );
  const inactiveBox = (
    <Checkbox
      id="isInactivePOITrackers"
      label={alias("showInactivePOITracker", "Show Inactive POI Tracker")}
      checked={view.showsInactive}
      onChange={() => setView({ ...view, page: 1, showsInactive: !view.showsInactive })}
    />
  );
  const title = alias("poiTrackerList", "POI Tracker List");
  return (
    <ListPage
      {...namedByMenu("POI Tracker")}
      add={{ label: alias("customPOI", "Add Custom POI"), onClick: () => setDialog("person") }}
    >
      <Panel id="divPOITrackerGridData" title={title} actions={inactiveBox}>
        {showsSearch && <TrackerSearchRow alias={alias} onSearch={search} />}
        <DataGrid
          key={JSON.stringify(view)}
          label={title}
          query={people}
          rows={(rows) => rows}
          rowKey={(row) => row.poiId}
          pageSize={6}
          columns={trackerColumns(alias, tools)}
        />
        <WindowPager
          page={view.page}
          count={people.data?.length}
          onPage={(page) => setView({ ...view, page })}
          alias={alias}
        />
      </Panel>
      <CustomPersonDialog opened={dialog === "person"} onClose={closeDialog} alias={alias} />
      <CommentSearchDialog opened={dialog === "comments"} onClose={closeDialog} alias={alias} />
    </ListPage>
  );
}

openInnerPage(<Tracker />, "Orvix - POI Tracker");
