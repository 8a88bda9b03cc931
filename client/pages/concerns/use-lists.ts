import { useCallback, useEffect, useState } from "react";
import type { Request } from "../../../contract/subjects";
import { callRestWebService } from "../../common/request";
import { attempt, unlessDenied } from "../../common/request/attempts";
import { requestContext } from "../../common/user";

const request = <N extends "loadCategoriesList" | "loadIncidentLocationList">(name: N) =>
  attempt(() =>
    callRestWebService("restVoxtrelWsUrl", name, requestContext() as Request<"restVoxtrelWsUrl", N>, {
      onLoss: "stay",
    }).then(unlessDenied),
  );

async function loadCategories() {
  const answer = await request("loadCategoriesList");
  return answer && (answer.categoryList ?? []);
}

const loadLocations = async () => (await request("loadIncidentLocationList"))?.incidentLocations;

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
