export { type SearchedColumn, useColumnSearch } from "./column-search";
export { rowActions, StatusBadge } from "./columns";
export { DataGrid } from "./data-grid";
export { labelledGridTexts } from "./grid-bars";
export { useInactiveFilter } from "./inactive-filter";
export type { Column, GridTexts } from "./types";
