/*
 * Draws two kinds of table from rows whose cells have a meaning by position. `PropertyGrid` sorts
 * all rows, then splits them by the text of their first cell into groups that can be folded.
 * `Tree` takes the first cell as a node's name and the second as its parent's, picks the roots and
 * lets `Nodes` call itself for the children. The sort order is shared by all groups, while each
 * group remembers by itself whether it is open.
 */
import { Table } from "@mantine/core";
import { IconChevronDown, IconChevronRight } from "@tabler/icons-react";
import { useState } from "react";
import { Markup } from "../../../common/texts/markup";
import type { Column } from "../../../parts/grid";
import { HeadCell } from "../../../parts/grid/grid-table";
import type { Sort } from "../../../parts/grid/types";
import { sorted } from "../../../parts/grid/use-rows";
import type { Rows } from "./binding";
import classes from "./engine.module.css";
import { type Row, sortedAt, textAt } from "./grid";

function Group({ name, rows, columns }: { name: string; rows: Rows; columns: Column<Row>[] }) {
  // Groups are keyed by name, so a folded one stays folded when sorting moves it.
  const [isOpen, setOpen] = useState(true);
  const Chevron = isOpen ? IconChevronDown : IconChevronRight;
  return (
    <Table.Tbody>
      <Table.Tr>
        <Table.Th colSpan={columns.length} scope="rowgroup" className={classes.group}>
          <button type="button" aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
            <Chevron size={16} /> {name}
          </button>
        </Table.Th>
      </Table.Tr>
      {isOpen &&
        rows.map((row, r) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the rows have nothing but their place.
          <Table.Tr key={r}>
            {columns.map(({ align }, i) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: as above.
              <Table.Td key={i} ta={align}>
                {textAt(i + 1)(row)}
              </Table.Td>
            ))}
          </Table.Tr>
        ))}
    </Table.Tbody>
  );
}

/** The graph type PROPERTYGRID: the rows under their first cell as a heading. */
export function PropertyGrid(props: { id?: string; rows: Rows; label: string; height: number }) {
  const [sort, setSort] = useState<Sort>();
  // The first cell is the group's heading and gets no column, so column 0 reads cell 1. The same
  // shift by one is needed wherever a column index meets a row, as in `Group`.
  const columns = (props.rows[0] ?? []).slice(1).map(
    ({ columnName }, i): Column<Row> => ({
      header: columnName,
      value: sortedAt(i + 1),
      align: /AMOUNT|WEEK ENDING/.test(columnName.toUpperCase()) ? "right" : "left",
    }),
  );
  // Sorting comes before grouping, so it also orders the groups: each stands where its first row
  // falls. Sorted rows of B, A, B give the groups B and A, with both rows of B together.
  const rows = sorted(props.rows, columns, sort);
  const names = [...new Set(rows.map(textAt(0)))];
  return (
    <div id={props.id} className={classes.properties} style={{ height: props.height }}>
      <Table aria-label={props.label} striped="even" miw={columns.length * 100} layout="fixed" stickyHeader>
        <Table.Thead>
          <Table.Tr>
            {columns.map((column, i) => {
              const order = sort?.column === i ? (sort.desc ? "descending" : "ascending") : undefined;
              // A click on an ascending column turns it to descending; on a descending or unsorted
              // one it sorts ascending.
              return (
                <HeadCell
                  // biome-ignore lint/suspicious/noArrayIndexKey: two columns may share a heading.
                  key={i}
                  column={{ ...column, align: "center" }}
                  order={order}
                  onSort={() => setSort({ column: i, desc: order === "ascending" })}
                />
              );
            })}
          </Table.Tr>
        </Table.Thead>
        {names.map((name) => (
          <Group
            key={name}
            name={name}
            columns={columns}
            rows={rows.filter((row) => textAt(0)(row) === name)}
          />
        ))}
      </Table>
    </div>
  );
}

/**
 * Each level gets all rows, since children may stand anywhere in them, and `above` holds the names
 * from the root down to the parent.
 */
function Nodes({ nodes, rows, above }: { nodes: Rows; rows: Rows; above: string[] }) {
  return (
    <ul>
      {nodes.map((node) => {
        const name = textAt(0)(node);
        const path = [...above, name];
        // A name that is already on the path is left out, which ends the recursion where rows form
        // a circle: if A is also listed as a child of its own child B, the branch stops at B.
        const children = rows.filter((row) => textAt(1)(row) === name && !path.includes(textAt(0)(row)));
        return (
          <li key={name}>
            <span title={textAt(2)(node) || undefined}>
              <Markup>{name}</Markup>
            </span>
            {children.length > 0 && <Nodes nodes={children} rows={rows} above={path} />}
          </li>
        );
      })}
    </ul>
  );
}

/** The graph type TREE, from rows of node, parent and tooltip. A node whose parent is missing is a root. */
export function Tree({ rows, label, height }: { rows: Rows; label: string; height: number }) {
  // For nodes A, B with parent A, and C with parent Z, the names are A, B and C. Z is not among
  // them, so C is a root.
  const names = new Set(rows.map(textAt(0)));
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: what scrolls must be reached by the keyboard.
    <section className={classes.tree} style={{ maxHeight: height }} aria-label={label} tabIndex={0}>
      <Nodes nodes={rows.filter((row) => !names.has(textAt(1)(row)))} rows={rows} above={[]} />
    </section>
  );
}
