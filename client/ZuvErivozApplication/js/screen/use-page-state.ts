/*
 * Lets a component render again whenever the page's state changes.
 */
import { useSyncExternalStore } from "react";
import type { GeoPageContext } from "../page-context";

export const usePageState = ({ state }: GeoPageContext) => useSyncExternalStore(state.subscribe, state.get);
