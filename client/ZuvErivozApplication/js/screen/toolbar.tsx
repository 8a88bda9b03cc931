/*
 * Draws the map page's menu bar, with drop-down menus, an address box and, for a legacy edition, a
 * burger button that folds the menus. The edition decides which menus appear and what they are
 * titled. Entries read the page's state through usePageState and act on page.state, page.view or
 * page.graphics, so what they mark as current comes back from the page and is not kept here.
 * Dialogs and panes belong to the parent, which is told an id through onDialog or onPane.
 */
import { Burger, Menu, UnstyledButton } from "@mantine/core";
import { IconChevronDown } from "@tabler/icons-react";
import { type ReactNode, useState } from "react";
import type { BasemapName } from "../../../../contract/map-services";
import type { Edition, FilterDialog } from "../editions/edition";
import type { GeoPageContext } from "../page-context";
import type { PageState } from "../page-state";
import { fullExtent } from "../view";
import { AddressBox } from "./address-box";
import classes from "./toolbar.module.css";
import { usePageState } from "./use-page-state";

/** The entries follow the page's state by themselves, so a closed menu is not rendered again with every answer. */
function BarMenu({ title, id, children }: { title: string; id?: string; children: ReactNode }) {
  return (
    <Menu
      position="bottom-start"
      offset={4}
      withinPortal={false}
      shadow="md"
      classNames={{ dropdown: classes.dropdown }}
      transitionProps={{ duration: 0 }}
      withInitialFocusPlaceholder={false}
    >
      <Menu.Target>
        <UnstyledButton className={classes.title}>
          {title}
          <IconChevronDown size={14} />
        </UnstyledButton>
      </Menu.Target>
      <Menu.Dropdown>
        <div id={id}>{children}</div>
      </Menu.Dropdown>
    </Menu>
  );
}

function NavigationEntries({ page }: { page: GeoPageContext }) {
  // MapView works out both flags from its list of visited views: with three views and the last one
  // shown, position is 2, so hasPrevious is true and hasNext false. After one step back both are
  // true.
  const { history, tool } = usePageState(page);
  // The id serves both as the element's id and as the tool stored in the state. Choosing the
  // active tool again leaves it active; Deactivate drops it by setting undefined.
  const toolItem = (id: NonNullable<PageState["tool"]>, text: string) => (
    <Menu.Item id={id} aria-current={tool === id} onClick={() => page.state.set({ tool: id })}>
      {text}
    </Menu.Item>
  );
  return (
    <>
      {toolItem("zoomin", "Zoom In")}
      {toolItem("zoomout", "Zoom Out")}
      <Menu.Item id="zoomfullext" onClick={() => page.view.show(fullExtent)}>
        Full Extent
      </Menu.Item>
      <Menu.Item id="zoomprev" disabled={!history.hasPrevious} onClick={() => page.view.step(-1)}>
        Prev Extent
      </Menu.Item>
      <Menu.Item id="zoomnext" disabled={!history.hasNext} onClick={() => page.view.step(1)}>
        Next Extent
      </Menu.Item>
      {toolItem("pan", "Pan")}
      <Menu.Item id="deactivate" onClick={() => page.state.set({ tool: undefined })}>
        Deactivate
      </Menu.Item>
    </>
  );
}

/**
 * The order matters: BasemapEntries splits this list by position, so a row added in the middle
 * shifts what stands below the divider.
 */
const basemaps: [id: string, name: BasemapName, text: string][] = [
  ["streetId", "streets", "Streets"],
  ["satelliteId", "satellite", "Satellite"],
  ["hybridId", "hybrid", "Hybrid"],
  ["national-geographicId", "national-geographic", "National Geographic"],
  ["topoId", "topo", "Topographic"],
  ["oceansId", "oceans", "Oceans"],
  ["darkId", "dark-gray", "Drak Gray"],
];

function BasemapEntries({ page, edition: { isLegacy } }: Pick<Props, "page" | "edition">) {
  const { basemap } = usePageState(page);
  const items = basemaps.map(([id, name, text]) => (
    <Menu.Item
      key={id}
      id={id}
      aria-current={basemap === name}
      onClick={() => page.state.set({ basemap: name })}
    >
      {text}
    </Menu.Item>
  ));
  // Rows 0 to 4 stand above the divider. Below it, a legacy edition gets slice(5, 6), which is
  // Oceans alone, and other editions get slice(5, 7), which adds the dark map.
  return (
    <>
      {items.slice(0, 5)}
      <Menu.Divider />
      {items.slice(5, isLegacy ? 6 : 7)}
    </>
  );
}

function TreeEntries({ page }: { page: GeoPageContext }) {
  // An entry is ticked only while its layer is also among the page's layers, so a `ticked` id that
  // is not in that list shows no tick.
  const { tree, ticked, layers } = usePageState(page);
  return (
    <>
      {tree.map(({ layerId, text, toggle }) => (
        <Menu.CheckboxItem
          key={layerId}
          className={classes.entry}
          closeMenuOnClick
          checked={ticked === layerId && layers.some(({ id }) => id === layerId)}
          onChange={toggle}
        >
          {text}
        </Menu.CheckboxItem>
      ))}
      {tree.length === 0 && <Menu.Item disabled>No layers</Menu.Item>}
    </>
  );
}

interface Props {
  page: GeoPageContext;
  edition: Edition;
  /**
   * Undefined leaves the filter menu out; an empty list keeps it, with a disabled "No filters"
   * entry.
   */
  dialogs?: FilterDialog[];
  onDialog(id: string): void;
  /**
   * Receives a key of `panes` in utilities.tsx, such as "bookmarks-pane".
   */
  onPane(id: string): void;
}

const UtilitiesMenu = ({ page, onPane }: Pick<Props, "page" | "onPane">) => (
  <BarMenu title="Utilities">
    <Menu.Item id="measure_" onClick={() => onPane("Measurement1")}>
      Distance Measurement
    </Menu.Item>
    <Menu.Item id="book_" onClick={() => onPane("bookmarks-pane")}>
      Book Mark
    </Menu.Item>
    <Menu.Item id="overview_" onClick={() => onPane("overviewmap_widget")}>
      Overview Map
    </Menu.Item>
    <Menu.Item id="clear" onClick={() => page.graphics.clear()}>
      Clear Graphic
    </Menu.Item>
  </BarMenu>
);

export function Toolbar({ page, edition, dialogs, onDialog, onPane }: Props) {
  const { isLegacy, treeMenu } = edition;
  const [isUnfolded, setUnfolded] = useState(false);
  // Dialogs without an entry drop out. The dialog's id is kept as dialogId because the entry has
  // an id of its own: that one names the menu item, while onDialog needs the dialog's.
  const entries = dialogs?.flatMap(({ id: dialogId, entry }) => (entry ? { ...entry, dialogId } : []));
  // In a legacy edition data-folded is "true" at first and "false" once unfolded. Elsewhere it is
  // undefined, and React leaves the attribute out.
  return (
    <nav className={classes.bar} aria-label="Map tools" data-folded={isLegacy ? !isUnfolded : undefined}>
      {isLegacy && (
        <Burger
          className={classes.burger}
          size="sm"
          aria-label="Menus"
          aria-expanded={isUnfolded}
          opened={isUnfolded}
          onClick={() => setUnfolded(!isUnfolded)}
        />
      )}
      <div className={classes.menus}>
        <BarMenu title="Navigation">
          <NavigationEntries page={page} />
        </BarMenu>
        {isLegacy && <UtilitiesMenu page={page} onPane={onPane} />}
        {treeMenu && (
          <BarMenu title={treeMenu} id="tocContentTree">
            <TreeEntries page={page} />
          </BarMenu>
        )}
        {entries && (
          <BarMenu title={isLegacy ? "Search" : "Filter by"}>
            {entries.map(({ id, text, isHidden, dialogId }) => (
              <Menu.Item
                key={id}
                id={id}
                display={isHidden ? "none" : undefined}
                data-disabled={isHidden}
                onClick={() => onDialog(dialogId)}
              >
                {text}
              </Menu.Item>
            ))}
            {entries.length === 0 && <Menu.Item disabled>No filters</Menu.Item>}
          </BarMenu>
        )}
        <BarMenu title={isLegacy ? "Basemaps" : "Map Type"}>
          <BasemapEntries page={page} edition={edition} />
        </BarMenu>
      </div>
      <AddressBox page={page} edition={edition} />
    </nav>
  );
}
