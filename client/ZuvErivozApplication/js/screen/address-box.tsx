/*
 * Offers the search box for addresses, with suggestions where the edition defines `zoomToPoint`.
 * Typing feeds `useSuggestions`, which asks after a pause; submitting starts a search, and picking
 * a suggestion goes straight to its location. Searches share one abort controller, so a newer
 * search or a pick cancels the one before.
 */
import { Autocomplete, Button } from "@mantine/core";
import { IconSearch } from "@tabler/icons-react";
import { type SyntheticEvent, useEffect, useRef, useState } from "react";
import type { AddressSearchAnswer } from "../../../../contract/map-services";
import type { Edition } from "../editions/edition";
import type { GeoPageContext } from "../page-context";
import { findAddresses, locate, searchAddress, ZoomToPoint } from "./address-search";
import classes from "./toolbar.module.css";

/**
 * In milliseconds without a keystroke before suggestions are requested.
 */
const typingPause = 200;

function useSuggestions(page: GeoPageContext, text: string) {
  const [found, setFound] = useState<AddressSearchAnswer["results"]>([]);
  useEffect(() => {
    // Fewer than two characters, spaces at the ends aside, clear the list without a request.
    if (text.trim().length < 2) return setFound([]);
    const request = new AbortController();
    // A failure only costs the suggestions: the search itself reports its own.
    const timer = setTimeout(
      () => findAddresses(page, text, request.signal).then(setFound, () => {}),
      typingPause,
    );
    // Runs before the next text is handled and when the box goes away. A keystroke within the
    // pause stops the timer before anything is sent; a later one aborts the request.
    return () => {
      clearTimeout(timer);
      request.abort();
    };
  }, [page, text]);
  return found;
}

interface Props {
  page: GeoPageContext;
  edition: Edition;
}

export function AddressBox({ page, edition: { zoomToPoint, isLegacy } }: Props) {
  const [text, setText] = useState("");
  // An edition without `zoomToPoint` passes an empty text, so the hook, which must be called on
  // every render, never sends a request.
  const suggestions = useSuggestions(page, zoomToPoint ? text : "");
  const lastSearch = useRef<AbortController>(undefined);

  async function search(event: SyntheticEvent) {
    event.preventDefault();
    lastSearch.current?.abort();
    lastSearch.current = new AbortController();
    const { signal } = lastSearch.current;
    if (!zoomToPoint) void locate(page, text, signal);
    // Without `zoomToPoint` the box is emptied at once, while `locate` is still running. Otherwise
    // it's emptied only after a successful search, so that a failed one leaves the text to be
    // corrected.
    if (!zoomToPoint || (await searchAddress(page, text, zoomToPoint, signal))) setText("");
  }

  function pick(address: string) {
    // The box hands over only the text, so the location is looked up by address; among equal
    // addresses the first one counts.
    const location = suggestions.find((one) => one.formatted_address === address)?.geometry?.location;
    if (!location || !zoomToPoint) return;
    lastSearch.current?.abort();
    ZoomToPoint(page, location, zoomToPoint);
    // After the box has taken the suggestion's text.
    queueMicrotask(() => setText(""));
  }

  // Equal addresses are merged because the Autocomplete rejects duplicate options. The filter
  // passes everything through, since the entries already answer the typed text and needn't contain
  // it literally.
  return (
    <form className={classes.search} onSubmit={search}>
      <Autocomplete
        id="address"
        aria-label="Search Location"
        placeholder="Search Location"
        flex={1}
        value={text}
        onChange={setText}
        data={[...new Set(suggestions.map((one) => one.formatted_address))]}
        filter={({ options }) => options}
        onOptionSubmit={pick}
      />
      <Button id="locate" type="submit" px="sm" aria-label="Locate">
        {isLegacy ? "Locate" : <IconSearch size={18} />}
      </Button>
    </form>
  );
}
