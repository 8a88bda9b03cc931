import { useCallback, useEffect, useState } from "react";
import { callRestWebService } from "../../common/request";
import { attempt } from "../../common/request/attempts";
import { requestContext } from "../../common/user";

async function loadCategories() {
  const answer = await attempt(() =>
    callRestWebService("restVoxtrelWsUrl", "loadCategoriesList", requestContext(), { onLoss: "stay" }),
  );
  return answer && (answer.categoryList ?? []);
}

async function loadLocations() {
  const answer = await attempt(() =>
    callRestWebService("restVoxtrelWsUrl", "loadIncidentLocationList", requestContext(), { onLoss: "stay" }),
  );
  return answer?.incidentLocations;
}

/** A list that did not come stays undefined, and can be asked for again. */
function useList<T>(load: () => Promise<T[] | undefined>) {
  const [entries, setEntries] = useState<T[]>();
  const reload = useCallback(async () => {
    const loaded = await load();
    if (loaded) setEntries(loaded);
  }, [load]);
  useEffect(() => void reload(), [reload]);
  return { entries, reload };
}

/** What a report can be about, and where it can have happened. */
export const useLists = () => ({ categories: useList(loadCategories), locations: useList(loadLocations) });
