import { useEffect, useState } from "react";
import { trackOutcome } from "../../../common/analytics";
import { asOperation } from "../../../common/request/answer-texts";
import { saved } from "../../../common/request/save";
import { useService } from "../../../common/request/use-service";
import { configuration } from "../messages";
import { listBody, noSearch, type Search } from "./criteria";

/** The criteria, the page that they give, and its ticked rows. */
export function useUserList() {
  const [search, setSearch] = useState(noSearch);
  const [page, setPage] = useState(1);
  const [showsInactive, setShowsInactive] = useState(false);
  const body = listBody(search, page, showsInactive);
  const query = useService(configuration, "getPois", body, {
    ...asOperation("getPoiList"),
    onSettled: trackOutcome("userSetUpPageLoadUsers"),
    empty: [200],
    keepPrevious: true,
  });
  const rows = query.data?.poi ?? [];
  // The page has emptied, by a deactivation or the filter.
  if (query.data && !query.isLoading && rows.length === 0 && page > 1) setPage(1);
  const [keys, setKeys] = useState<number[]>([]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: other rows start unticked, as after a save. A refusal changes none.
  useEffect(() => {
    setKeys([]);
    return saved.subscribe(() => setKeys([]));
  }, [JSON.stringify(body)]);
  const onSearch = (criteria: Partial<Search>) => {
    setSearch({ ...search, ...criteria });
    setPage(1);
  };
  return {
    query,
    search,
    onSearch,
    /** A word is searched among the active people of the session's project, on later pages too. */
    onWord(word: string) {
      onSearch(word ? { word, projectId: "", createdOn: "" } : { word });
      if (word) setShowsInactive(false);
    },
    showsInactive,
    setShowsInactive,
    paging: { page, total: rows[0]?.totalCount ?? 0, onChange: setPage },
    selection: { keys, onChange: setKeys },
    ticked: rows.filter(({ poiId }) => keys.includes(poiId)),
  };
}
